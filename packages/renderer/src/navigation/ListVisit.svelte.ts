import { type ColumnOrder, PagePlace } from '@velkor-desktop/ui';
import { get } from 'svelte/store';
import type { NavigationHint } from './pageTrail.ts';
import type { RouteMeta } from './Route.ts';
import { router } from './Router.ts';

/** What the address of a list asks for. */
interface AddressedList {
  searchTerm: string;
  tab?: string;
}

/** What the user has made of a list. */
export class ListVisit {
  searchTerm = $state('');
  tab = $state('');
  /** The engine whose objects alone are listed. */
  engineId = $state('');
  order = $state.raw<ColumnOrder>();
  readonly place = new PagePlace();

  constructor(
    readonly list: string,
    readonly url: string,
    { searchTerm, tab = '' }: AddressedList = { searchTerm: '' },
  ) {
    this.searchTerm = searchTerm;
    this.tab = tab;
  }
}

let page = { url: '', isOfObject: false };
let isBackFromObject = false;
let latest: ListVisit | undefined;

/** Notes that a route is shown. Outer routes come before inner ones, so that the innermost has the last word. */
export function followPage({ url, params }: Pick<RouteMeta, 'url' | 'params'>, hint?: NavigationHint): void {
  if (url !== page.url) isBackFromObject = page.isOfObject;
  // A form for an object, such as "Run Image", is one of its pages, too.
  page = { url, isOfObject: hint !== 'root' && Object.keys(params).length > 0 };
}

/** The navigation bar and the palette open lists anew, also from the page of an object. */
export function openAnew(): void {
  page.isOfObject = false;
}

/**
 * Who comes back from the page of an object finds the list as it was left. For everybody else it begins anew: nobody is to
 * miss something because of a search that is long forgotten.
 */
export function visitList(list: string, addressed?: AddressedList): ListVisit {
  const { url } = get(router);
  const isSame = latest?.list === list && (!addressed || latest.url === url);
  if (!latest || !isSame || !isBackFromObject) latest = new ListVisit(list, url, addressed);
  return latest;
}
