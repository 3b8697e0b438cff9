const DELAY = 200;

type PageView = ReturnType<typeof setTimeout>;

/** Records which pages people open; those that they only pass on their way don't count. */
export class PageTelemetryService {
  static #service: PageTelemetryService | undefined;

  #pending: PageView | undefined;

  static getService(): PageTelemetryService {
    PageTelemetryService.#service ??= new PageTelemetryService();
    return PageTelemetryService.#service;
  }

  handlePageOpen(page: string): PageView {
    this.handlePageClose();
    this.#pending = setTimeout(() => {
      window.telemetryPage(page).catch((error: unknown) => console.error('Failed to send page event', error));
    }, DELAY);
    return this.#pending;
  }

  /** With a view, only that one ends: the next page may have been opened before the last one goes. */
  handlePageClose(view = this.#pending): void {
    if (view === this.#pending) clearTimeout(view);
  }
}
