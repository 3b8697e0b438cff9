/*
 * A tab is selected if putting it last leaves the URL unchanged.
 */
import { getTabUrl } from './getTabUrl.ts';

export function isTabSelected(url: string, tab: string): boolean {
  return getTabUrl(url, tab) === url;
}
