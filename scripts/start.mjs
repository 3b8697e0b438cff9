import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { ApplicationProcess } from './ApplicationProcess.mjs';
import { endWith } from './endWith.mjs';
import { setUpWindow } from './setUpWindow.mjs';
import { installPackages, node, root, setUpEngine } from './setup.mjs';

// The application goes on when nobody reads the output any more.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {});

installPackages();
// First, since it never ends the start: whoever lacks both an engine and a browser hears of both.
await setUpEngine();
const electron = await setUpWindow();

const build = spawnSync(node, [join(root, 'scripts', 'build.mjs')], { cwd: root, stdio: 'inherit' });
if (build.status !== 0) process.exit(build.status ?? 1);

endWith(() => new ApplicationProcess(electron, process.argv.slice(2)));
