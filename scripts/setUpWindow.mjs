import { findBrowser } from '../packages/shell/src/browser/findBrowser.mjs';
import { downloadElectron, findElectron, findObstacle } from './electron.mjs';
import { giveUpElectron, installDebian, setUpBrowser } from './setup.mjs';

/** Answers the binary of Electron that shows the window here, or nothing: an installed browser shows it then. */
export async function setUpWindow() {
  // Where it could never run, it isn't downloaded either.
  if (!findObstacle()) await downloadElectron();
  const electron = findElectron();
  let obstacle = findObstacle(electron);
  if (obstacle?.packages && installDebian(obstacle.reason, ...obstacle.packages)) {
    obstacle = findObstacle(electron);
  }
  if (electron && !obstacle) return electron;
  if (obstacle?.hasAdvice && !findBrowser()) {
    console.error(obstacle.reason);
    process.exit(1);
  }
  if (obstacle) giveUpElectron(obstacle.reason);
  setUpBrowser();
  return undefined;
}
