// Apart from the schemas, whose library the page doesn't need.
import type { ViewContribution, ViewContributionBadge, ViewContributionIcon } from './view.ts';

export function isViewContributionIcon(view: ViewContribution): view is ViewContributionIcon {
  return 'icon' in view;
}

export function isViewContributionBadge(view: ViewContribution): view is ViewContributionBadge {
  return 'badge' in view;
}
