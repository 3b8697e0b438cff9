import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { installPackages, node, root, setUpForTests } from './setup.mjs';

installPackages();
setUpForTests();

const args = process.argv.slice(2);
/** With names of files, only their tests run. */
const isSelection = args.some(arg => !arg.startsWith('-'));

const bin = name => join(root, 'node_modules', '.bin', name);
const environment = {
  // All tests together keep the machine busy: what they wait for can take many times longer than alone.
  ...(!isSelection && { TEST_PATIENCE: '50000' }),
  ...process.env,
  // Debian has `dockerd` and `chroot` where an ordinary user's shell doesn't look.
  PATH: `${join(root, 'node_modules', '.bin')}:${process.env.PATH}:/usr/sbin`,
};

/** Runs a command, and prints what it said only when it fails. */
function check(label, command, args) {
  return new Promise(resolve => {
    const child = spawn(command, args, { cwd: root, env: environment });
    const output = [];
    for (const stream of [child.stdout, child.stderr]) stream.on('data', chunk => output.push(chunk));
    child.on('close', (code, signal) => {
      console.log(`${code === 0 ? '✓' : '✗'} ${label}${signal ? ` (ended by ${signal})` : ''}`);
      if (code !== 0) process.stdout.write(Buffer.concat(output));
      resolve(code === 0);
    });
  });
}

const CHECKS_AT_A_TIME = 4;

const packages = ['packages', 'extensions']
  .flatMap(folder => readdirSync(join(root, folder)).map(name => `${folder}/${name}`))
  .filter(folder => existsSync(join(root, folder, 'tsconfig.json')));

const hasComponents = folder => existsSync(join(root, folder, 'svelte.config.js'));

function checkTypes(folder) {
  const label = `types of ${folder}`;
  if (!hasComponents(folder)) return check(label, bin('tsc'), ['-p', folder]);
  return check(label, bin('svelte-check'), ['--tsconfig', `${folder}/tsconfig.json`, '--fail-on-warnings']);
}

/** A few at a time, since each takes hundreds of megabytes; first those that take longest. */
async function checkAll() {
  const waiting = [
    ...packages
      .toSorted((one, other) => hasComponents(other) - hasComponents(one))
      .map(folder => () => checkTypes(folder)),
    () => check('lint and format', bin('biome'), ['ci', '--error-on-warnings', '--colors=off']),
  ];
  const results = [];
  const work = async () => {
    for (let next = waiting.shift(); next; next = waiting.shift()) results.push(await next());
  };
  await Promise.all(Array.from({ length: CHECKS_AT_A_TIME }, work));
  return results;
}
const checks = isSelection ? [] : await checkAll();

const results = mkdtempSync(join(tmpdir(), 'velkor-test-'));
const report = join(results, 'report.json');
const tests = spawn(
  node,
  [
    join(root, 'node_modules', 'vitest', 'vitest.mjs'),
    'run',
    '--reporter=default',
    '--reporter=json',
    `--outputFile.json=${report}`,
    ...args,
  ],
  { cwd: root, env: environment, stdio: 'inherit' },
);
const code = await new Promise(resolve => tests.on('close', resolve));

const counted = existsSync(report) ? JSON.parse(readFileSync(report, 'utf-8')) : {};
rmSync(results, { recursive: true });
const { numPassedTests = 0, numFailedTests = 0, numPendingTests = 0 } = counted;
const failedChecks = checks.filter(passed => !passed).length;
const passed = numPassedTests + checks.length - failedChecks;
// A run that broke off without a failed test has failed all the same.
const failed = numFailedTests + failedChecks || (code === 0 ? 0 : 1);
console.log(`${passed} passed, ${failed} failed${numPendingTests ? `, ${numPendingTests} skipped` : ''}`);
process.exit(failed === 0 ? 0 : 1);
