import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { endWith } from './endWith.mjs';
import { node, root, setUp } from './setup.mjs';
import { spawnApplication } from './spawnApplication.mjs';

await setUp();

const build = spawnSync(node, [join(root, 'scripts', 'build.mjs')], { cwd: root, stdio: 'inherit' });
if (build.status !== 0) process.exit(build.status ?? 1);

endWith(spawnApplication(...process.argv.slice(2)));
