import type { Protocol } from 'devtools-protocol';
import type { LocalFiles } from '../LocalFiles.ts';
import { type DevToolsSession, logUnlessEnded } from './DevToolsSession.ts';

interface RequestGateOptions {
  files: LocalFiles;
  /** The window's page may embed frames, whatever its policy says of them. */
  showsViews: boolean;
  /** Whether the frame may go to the address. */
  mayNavigate: (frameId: string, url: string) => boolean;
}

/** Decides about each navigation of a page, and serves what only the main process can. */
export class RequestGate {
  readonly #devTools: DevToolsSession;
  readonly #options: RequestGateOptions;

  constructor(devTools: DevToolsSession, options: RequestGateOptions) {
    this.#devTools = devTools;
    this.#options = options;
    devTools.on('Fetch.requestPaused', request => {
      this.#answer(request).catch(logUnlessEnded);
    });
    devTools.tell('Fetch.enable', {
      patterns: [{ resourceType: 'Document' }, { urlPattern: `${options.files.origin}/*` }],
    });
  }

  async #answer({
    requestId,
    request,
    resourceType,
    frameId,
  }: Protocol.Fetch.RequestPausedEvent): Promise<void> {
    const { files, showsViews, mayNavigate } = this.#options;
    const isNavigation = resourceType === 'Document';
    if (isNavigation && !mayNavigate(frameId, request.url)) {
      // The page stays as it is.
      return this.#devTools.tell('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    }
    if (files.isPage(request.url)) {
      const { type = 'text/plain', content } = (await files.read(request.url)) ?? {};
      const isPage = isNavigation && showsViews;
      return this.#fulfill(
        requestId,
        type,
        isPage && content ? Buffer.from(allowFrames(content.toString('utf-8'))) : content,
      );
    }
    this.#devTools.tell('Fetch.continueRequest', { requestId });
  }

  #fulfill(requestId: string, type: string, content: Buffer | undefined): void {
    this.#devTools.tell('Fetch.fulfillRequest', {
      requestId,
      responseCode: content ? 200 : 404,
      responseHeaders: [{ name: 'Content-Type', value: type }],
      body: content?.toString('base64') ?? '',
    });
  }
}

/**
 * A page's content policy rules its frames, but not its embedded views. Here a view is a frame, so the policy has to let all
 * pass: where views may go is decided with their requests, and a refused request leaves the view as it is.
 */
function allowFrames(html: string): string {
  return html.replace(
    /(<meta\s[^>]*http-equiv=["']?Content-Security-Policy["']?[^>]*\scontent=)(["'])/i,
    '$1$2frame-src http: https:; ',
  );
}
