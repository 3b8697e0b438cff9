/*
 * Gives the page an origin of its own under a custom scheme, whose requests are answered from the
 * LocalFiles that the caller gets back and publishes pages in.
 */
import { app, protocol } from 'electron';
import { LocalFiles } from '../LocalFiles.ts';

const SCHEME = 'application';

/** Serves the window's page. Only possible while Electron starts. */
export function servePage(): LocalFiles {
  const files = new LocalFiles(`${SCHEME}://page`);
  const privileges = { standard: true, secure: true, supportFetchAPI: true };
  // Electron accepts this only before it is ready, while `protocol.handle` needs it to be ready.
  protocol.registerSchemesAsPrivileged([{ scheme: SCHEME, privileges }]);
  void app.whenReady().then(() =>
    protocol.handle(SCHEME, async ({ url }) => {
      const file = await files.read(url);
      if (!file) return new Response(null, { status: 404 });
      return new Response(file.content, { headers: { 'Content-Type': file.type } });
    }),
  );
  return files;
}
