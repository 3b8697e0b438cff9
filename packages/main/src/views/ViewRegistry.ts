/*
 * Stores view contributions in memory under extension and view id, and hands them out as flat
 * lists. Registering returns a disposable that clears the extension's part again.
 */
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { ViewContribution, ViewInfo } from '@velkor-desktop/core-api/view';
import { injectable } from 'inversify';

/** Keeps the icons and badges with which extensions decorate the rows of the page's lists. */
@injectable()
export class ViewRegistry {
  /** By extension, then by the view that they decorate. */
  readonly #views = new Map<string, Map<string, ViewContribution[]>>();

  registerViews(
    extensionId: string,
    views: Readonly<Record<string, readonly ViewContribution[]>>,
  ): Disposable {
    // An entry without a condition is skipped with a warning, and the others of the same call are
    // still kept.
    for (const [viewId, values] of Object.entries(views)) {
      for (const value of values) {
        if (value.when) this.registerView(extensionId, viewId, value);
        else console.warn(`When clause is empty for view ${viewId} of extension ${extensionId}.`);
      }
    }
    // Works by extension id, so it drops everything registered under that id, not just this call's
    // views.
    return Disposable.create(() => this.unregisterViews(extensionId));
  }

  registerView(extensionId: string, viewId: string, value: ViewContribution): void {
    const views = this.#views.get(extensionId) ?? new Map<string, ViewContribution[]>();
    // Appends in a new array, so the order of registration is kept and equal values stay side by
    // side.
    this.#views.set(extensionId, views.set(viewId, [...(views.get(viewId) ?? []), value]));
  }

  unregisterViews(extensionId: string): void {
    this.#views.delete(extensionId);
  }

  listViewsContributions(): ViewInfo[] {
    return [...this.#views.keys()].flatMap(extensionId => this.fetchViewsContributions(extensionId));
  }

  fetchViewsContributions(extensionId: string): ViewInfo[] {
    // An unknown extension gives an empty list.
    const views = this.#views.get(extensionId) ?? [];
    return [...views].flatMap(([viewId, values]) => values.map(value => ({ extensionId, viewId, value })));
  }
}
