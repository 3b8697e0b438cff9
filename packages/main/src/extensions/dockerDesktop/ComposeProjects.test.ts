/*
 * Checks how compose projects choose an engine, end a download and find their program, without a
 * real engine or Compose. Small socket servers play the engines, and a fake `exec` stands in for
 * the programs. What is asserted is which engine or program was picked and which warnings came.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { RunOptions } from '@velkor-desktop/api';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { startSocketServer } from '@velkor-desktop/testing/startSocketServer';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createTestContainerRegistry } from '../../testing/createTestContainerRegistry.ts';
import { createTestHost } from '../../testing/createTestHost.ts';
import { ComposeProjects } from './ComposeProjects.ts';

test('a backend is stopped on the engine that has it, and started on the first when none does', async () => {
  const folder = await createTemporaryFolder();
  const { registry, connect } = await createTestContainerRegistry();
  const project = 'velkor-desktop-ext-acme-tools';
  const Labels = { 'com.docker.compose.project': project };
  // `first` and `second` both have a container with the project's label, but just the one in
  // `second` has a name that begins with the project. So the label alone must not decide.
  const engines = {
    // Of an image that has the label.
    first: [{ Id: 'stranger', Names: ['/stranger'], Labels }],
    second: [{ Id: 'a', Names: [`/${project}-backend-1`], Labels }],
    late: [],
  };
  for (const [name, containers] of Object.entries(engines)) {
    const socketPath = join(folder, name);
    await startSocketServer(socketPath, ({ url }, response) => {
      if (url?.startsWith('/containers/')) response.end(JSON.stringify(containers));
      // While an image is pulled, an engine comes that goes before the others.
      if (url?.startsWith('/images/create')) connect('late', join(folder, 'late'), 'velkor');
      // Also answers the request to create the image, so the pull fails and the warning expected
      // below is given.
      if (url?.startsWith('/images/')) response.writeHead(404).end();
    });
    // `late` has a server from the start, but is connected during the pull.
    if (name !== 'late') connect(name, socketPath);
  }
  const hosts: (string | undefined)[] = [];
  const exec = async (command: string, args?: readonly string[], options?: RunOptions) => {
    // After the removal the engine no longer lists the container, as a real one would.
    if (args?.includes('rm')) engines.second.pop();
    // The engine that a command is meant for shows in its environment, so this records the choice
    // per command.
    hosts.push(options?.env?.DOCKER_HOST);
    return { command, stdout: '', stderr: '' };
  };
  const projects = new ComposeProjects({ exec }, registry, createTestHost({ platform: 'win32' }));
  // What the engine can't pull with the application's logins may be had with those of Compose.
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  onTestFinished(() => warn.mockRestore());
  // No engine has `other`, so the first one is taken. It must stay the same one although `late`
  // arrives before the command runs.
  await projects.startVM('other', join(folder, 'compose.yaml'), 'registry.example.com/other@sha256:ab');
  expect(warn).toHaveBeenCalledOnce();
  await projects.stop('acme.tools', join(folder, 'compose.yaml'));
  // One command for the start on `first`, then two for the stop on `second`; `late` must not
  // appear.
  expect(hosts).toEqual(['first', 'second', 'second'].map(name => `unix://${join(folder, name)}`));
});

test('the download of a backend ends as soon as it is cancelled', async () => {
  const socketPath = join(await createTemporaryFolder(), 'engine');
  const cancellation = new AbortController();
  await startSocketServer(socketPath, ({ url }, response) => {
    if (url?.startsWith('/containers/')) response.end('[]');
    if (url?.startsWith('/images/create')) {
      // The response is left open after this line, so the download can't end by itself.
      response.write('{"status":"Downloading"}\n');
      setTimeout(() => cancellation.abort(), 200);
    } else if (url?.startsWith('/images/')) response.writeHead(404).end();
  });
  const { registry, connect } = await createTestContainerRegistry();
  connect('engine', socketPath);
  // A command that is run after the cancellation would reject and fail the test.
  const exec = () => Promise.reject(new Error('Nothing is to run'));
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  onTestFinished(() => warn.mockRestore());
  // Awaited without a catch: a cancelled download has to resolve, not throw.
  await new ComposeProjects({ exec }, registry, createTestHost()).pull(
    'tools',
    'acme/tools',
    cancellation.signal,
  );
  // Shows that `pull` didn't return early: had it ended before the 200 ms were over, the signal
  // wouldn't be aborted yet.
  expect(cancellation.signal.aborted).toBe(true);
});

test('an old program for compose projects gives way to a newer one, and runs them where there is no other', async () => {
  const homeFolder = await createTemporaryFolder();
  const plugin = join(homeFolder, '.docker', 'cli-plugins', 'docker-compose');
  await mkdir(dirname(plugin), { recursive: true });
  // An empty file will do, since `exec` is faked and the program is just looked up.
  await writeFile(plugin, '');
  const old = 'docker-compose version 1.29.2, build 5becea4c';
  let version = old;
  // Reads `version` at the time of the call, so the loop below changes what the plugin reports.
  // Other programs go on reporting 1.29.2.
  const exec = async (command: string) => ({
    command,
    stdout: command === plugin ? version : old,
    stderr: '',
  });
  const { registry } = await createTestContainerRegistry();
  const projects = new ComposeProjects({ exec }, registry, createTestHost({ homeFolder }));
  // Everything is old here, so some program must still be found instead of none.
  expect(await projects.findComposeBinary()).toMatch(/docker-compose$/);
  // Those that are built by hand have a word for a version.
  for (const newer of ['v5.0.1', '2.26.1-4', 'dev']) {
    // A leading `v`, a suffix after the number and a word without digits must each count as newer
    // than 1.29.2.
    version = `Docker Compose version ${newer}`;
    expect(await projects.findComposeBinary()).toBe(plugin);
  }
});
