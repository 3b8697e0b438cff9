import { get, writable } from 'svelte/store';
import type { Breadcrumb } from './Route.ts';

/**
 * How a page stands to those before it: the top page of an area, a details page under one, or a tab of a details page.
 * Other pages, such as forms, lie on top of whatever was shown before.
 */
export type NavigationHint = 'root' | 'details' | 'tab';

const home = (): Breadcrumb => ({ name: 'Home', path: '/' });

export const currentPage = writable(home());

/** Where closing the current form or details page leads. */
export const lastPage = writable(home());

/** The area's top page and, while one is open, the details page. */
export const history = writable([home()]);

/** By a submenu's title, the route last visited in it. */
export const lastSubmenuPages = writable<Record<string, string>>({});

/** Notes that a route is shown. Outer routes come before inner ones, so that the innermost has the last word. */
export function followBreadcrumbs(breadcrumbs: Breadcrumb[], hint?: NavigationHint): void {
  const page = breadcrumbs.at(-1);
  if (!page) return;
  const [top = home(), ...others] = get(history);
  const previous = others.at(-1) ?? top;

  switch (hint) {
    case 'root':
      history.set([{ ...page }]);
      break;
    case 'details':
      history.set([top, { ...page }]);
      lastPage.set(top);
      break;
    case 'tab':
      if (previous.path.startsWith(page.path.slice(0, page.path.lastIndexOf('/')))) previous.path = page.path;
      else lastPage.set(previous);
      break;
    default:
      lastPage.set(previous);
  }
  if (hint !== 'tab') currentPage.set(page);
}
