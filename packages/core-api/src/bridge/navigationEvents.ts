import type { NavigationRequest } from '../navigation-page.ts';
import type { KubernetesNavigationRequest, NavigationHistoryEntry } from '../navigation-route.ts';

export interface NavigationEvents {
  navigate: [NavigationRequest];
  'kubernetes-navigation': [KubernetesNavigationRequest];
  'navigation-go-back': [];
  'navigation-go-forward': [];
  'navigation-history-push': [NavigationHistoryEntry];
  'navigation-searchable-route-update': [];
}
