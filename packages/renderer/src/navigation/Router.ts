import { writable } from 'svelte/store';
import { Route } from './Route.ts';
import { decodeSegment } from './routeSegment.ts';

export interface PageLocation {
  /** The address as it was gone to: the path and, after a question mark, the query. */
  url: string;
  path: string;
  query: Record<string, string>;
  /** The address takes the place of the one before it, to which nobody shall be led back. */
  isReplacement: boolean;
}

/** Where the page is. Addresses live only in here: the document's own never changes. */
export class Router {
  readonly #location = writable(parseLocation('/'));

  /** The route around all others. */
  readonly root = new Route();

  constructor() {
    this.#location.subscribe(location => this.root.follow(location));
  }

  readonly subscribe = this.#location.subscribe;

  /** Every call is a change, also one to the address where the page is already. */
  goto(url: string): void {
    this.#location.set(parseLocation(url));
  }

  /** Leads on from where the page is only on its way: what the user goes back to is the address before. */
  replaceHistoryEntry(url: string): void {
    this.#location.set(parseLocation(url, true));
  }
}

export const router = new Router();

function parseLocation(url: string, isReplacement = false): PageLocation {
  const mark = url.indexOf('?');
  if (mark < 0) return { url, path: url, query: {}, isReplacement };
  const values = url
    .slice(mark + 1)
    .split('&')
    .filter(pair => pair !== '')
    .map(pair => {
      const [name = '', ...value] = pair.split('=');
      return [name, decodeSegment(value.join('='))] as const;
    });
  return { url, path: url.slice(0, mark), query: Object.fromEntries(values), isReplacement };
}
