import { matchPath } from './matchPath.ts';
import type { PageLocation } from './Router.ts';

export interface Breadcrumb {
  name: string;
  path: string;
}

/** What a shown route knows of the address. */
export interface RouteMeta {
  url: string;
  /** The part of the path that the route and those around it stand for. */
  path: string;
  /** Of the route and those around it. */
  params: Record<string, string>;
  query: Record<string, string>;
  /** From the outermost route to this one. */
  breadcrumbs: Breadcrumb[];
}

export interface RouteOptions {
  path: string;
  breadcrumb?: string;
  /** Of the routes directly inside this one only the first that matches is shown. */
  firstmatch?: boolean;
}

/** A pattern in the tree of routes. When the page goes somewhere, outer routes hear of it before inner ones. */
export class Route {
  private readonly inside = new Set<Route>();
  private options: RouteOptions = { path: '/*' };
  /** Set while the route is shown. */
  private meta?: RouteMeta;
  /** What is left of the path for the routes inside. */
  private rest = '';

  /**
   * @param onMeta gets what the route knows after each change, and nothing when it is no longer shown
   * @param isFallback the route is shown only while no other beside it is
   */
  constructor(
    private readonly outer?: Route,
    private readonly onMeta: (meta: RouteMeta | undefined) => void = () => {},
    private readonly isFallback = false,
  ) {
    outer?.inside.add(this);
  }

  update(options: RouteOptions): void {
    this.options = options;
    this.refresh();
    if (!this.isFallback) this.outer?.refreshFallbacks();
  }

  /** The outermost route gets the address from the router. */
  follow({ url, path, query }: PageLocation): void {
    this.meta = { url, path: '', params: {}, query, breadcrumbs: [] };
    this.rest = path;
    this.refreshInside();
  }

  dispose(): void {
    this.outer?.inside.delete(this);
  }

  private refresh(): void {
    const meta = this.isTaken() ? undefined : this.match();
    if (!meta && !this.meta) return;
    this.meta = meta;
    this.onMeta(meta);
    this.refreshInside();
  }

  private refreshInside(): void {
    for (const route of this.inside) if (!route.isFallback) route.refresh();
    this.refreshFallbacks();
  }

  private refreshFallbacks(): void {
    for (const route of this.inside) if (route.isFallback) route.refresh();
  }

  /** Another route beside this one is shown in its place. */
  private isTaken(): boolean {
    if (!this.outer) return false;
    const beside = [...this.outer.inside].filter(({ isFallback }) => !isFallback);
    if (this.isFallback) return beside.some(({ meta }) => meta);
    return !!this.outer.options.firstmatch && beside.slice(0, beside.indexOf(this)).some(({ meta }) => meta);
  }

  private match(): RouteMeta | undefined {
    const around = this.outer?.meta;
    const match = around && matchPath(this.options.path, this.outer?.rest ?? '');
    if (!match) return undefined;
    this.rest = match.rest;
    const path = around.path + match.matched;
    const { breadcrumb } = this.options;
    return {
      ...around,
      path,
      params: { ...around.params, ...match.params },
      breadcrumbs: breadcrumb
        ? [...around.breadcrumbs, { name: breadcrumb, path: path || '/' }]
        : around.breadcrumbs,
    };
  }
}
