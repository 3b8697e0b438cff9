import { app } from 'electron';
import { FileInstanceLock } from '../FileInstanceLock.ts';

/**
 * Asks for Electron's own lock, too, whatever the answer: on Windows only a start that does so lets the running instance bring
 * its window to the front.
 */
export class ElectronInstanceLock extends FileInstanceLock {
  override request(start: unknown): Promise<boolean> {
    if (process.platform === 'win32') app.requestSingleInstanceLock();
    return super.request(start);
  }

  override release(): void {
    app.releaseSingleInstanceLock();
    super.release();
  }
}
