/*
 * Leads to the summary of a network, whose route needs just the name and the engine's id.
 */
import { NavigationPage } from '@velkor-desktop/core-api/navigation-page';
import { handleNavigation } from '../navigation/handleNavigation.ts';
import type { NetworkInfoUI } from './NetworkInfoUI.ts';

export function goToNetworkDetails({ name, engineId }: Pick<NetworkInfoUI, 'name' | 'engineId'>): void {
  handleNavigation({ page: NavigationPage.NETWORK, parameters: { name, engineId } });
}
