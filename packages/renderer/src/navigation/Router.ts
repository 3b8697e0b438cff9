import { writable } from 'svelte/store';
import { Route } from './Route.ts';

export interface PageLocation {
  /** The address as it was gone to: the path and, after a question mark, the query. */
  url: string;
  path: string;
  /** The query's values as they stand in the address: still percent-encoded. */
  query: Record<string, string>;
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
}

export const router = new Router();

function parseLocation(url: string): PageLocation {
  const mark = url.indexOf('?');
  if (mark < 0) return { url, path: url, query: {} };
  const values = url
    .slice(mark + 1)
    .split('&')
    .filter(pair => pair !== '')
    .map(pair => {
      const [name = '', ...value] = pair.split('=');
      return [name, value.join('=')] as const;
    });
  return { url, path: url.slice(0, mark), query: Object.fromEntries(values) };
}
