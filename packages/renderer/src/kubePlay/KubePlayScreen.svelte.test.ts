/*
 * Plays YAML through the whole `KubePlayScreen` in a browser, with the functions of `window`
 * answered by `page.answer`. Before each test the store gets one provider with three engine
 * connections, and the common answers are set. The tests follow a chosen file to its result, typed
 * text through a change of engine, and text that is kept for when the page is loaded anew.
 */
import '../testing/fakePage.ts';
import type { KubePlayReport } from '@velkor-desktop/core-api/kube-play';
import { get } from 'svelte/store';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { router } from '../navigation/Router.ts';
import { providerInfos } from '../stores/providerInfos.ts';
import { windowStorage } from '../stores/windowStorage.ts';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import KubePlayScreen from './KubePlayScreen.svelte';

/**
 * The socket's path comes from the name, so `second` can be told from the others by
 * `/run/second.sock`.
 */
const velkor = (name: string) =>
  containerConnectionInfo({
    name,
    displayName: name,
    type: 'velkor',
    endpoint: { socketPath: `/run/${name}.sock` },
  });

beforeEach(() => {
  providerInfos.set([
    providerInfo({ containerConnections: [containerConnectionInfo(), velkor('first'), velkor('second')] }),
  ]);
  page.answer({
    getConfigurationValue: async () => 10,
    getCancellableTokenSource: async () => 7,
    writeWindowStorage: async () => {},
  });
});

test('plays a file on the chosen engine; a play that was cancelled can be tried again', async () => {
  // Holds each play open until the test settles it: the first is rejected through Cancel, the
  // second resolved by hand.
  const plays: PromiseWithResolvers<KubePlayReport>[] = [];
  page.answer({
    openDialog: async () => ['/tmp/pod.yaml'],
    playKube: () => {
      const play = Promise.withResolvers<KubePlayReport>();
      plays.push(play);
      return play.promise;
    },
    cancelToken: async () => plays.at(-1)?.reject(new Error('aborted')),
  });
  const screen = await render(KubePlayScreen);
  const play = screen.getByRole('button', { name: 'Play', exact: true });
  await expect.element(play).toBeDisabled();
  await screen.getByRole('button', { name: 'browse' }).click();
  await screen.getByRole('button', { name: /^Container Engine/ }).click();
  await screen.getByRole('button', { name: 'second' }).click();
  await screen.getByRole('checkbox', { name: 'Replace' }).click();
  await play.click();
  // Polled, since `playKube` is only called once the token has been fetched.
  await expect.poll(() => plays).toHaveLength(1);
  await screen.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(screen.getByText('aborted')).toBeVisible();

  await play.click();
  await expect.poll(() => plays).toHaveLength(2);
  // Nothing was chosen again since the first play, so the file, the engine and the options must
  // have outlived its failure.
  expect(vi.mocked(window.playKube).mock.lastCall).toEqual([
    { type: 'path', value: '/tmp/pod.yaml' },
    { name: 'second', endpoint: { socketPath: '/run/second.sock' } },
    { build: false, replace: true, cancellableTokenId: 7 },
  ]);
  // `null` and 0 vanish from the text that `describeReport` makes, while an empty array is kept:
  // that is why `Volumes` is shown, and `Logs` and `ExitCode` aren't.
  plays[1]?.resolve({
    Pods: [
      { ID: 'a', Logs: null },
      { ID: 'b', ContainerErrors: ['no image', 'no port'] },
    ],
    Volumes: [],
    ExitCode: 0,
  });
  await expect.element(screen.getByRole('heading', { name: 'Created pods:' })).toBeVisible();
  await expect
    .element(screen.getByText('The following pods were created but failed to start: no image, no port'))
    .toBeVisible();
  await expect.element(screen.getByText('"Volumes": []')).toBeInTheDocument();
  expect(screen.getByText(/Logs|ExitCode/).elements()).toHaveLength(0);
  await screen.getByRole('button', { name: 'Done' }).click();
  expect(get(router).path).toBe('/pods');
});

test('typed YAML is still there after another engine was chosen beside the file', async () => {
  const screen = await render(KubePlayScreen);
  const custom = screen.getByRole('button', { name: 'Create a file from scratch' });
  const play = screen.getByRole('button', { name: 'Play custom YAML' });
  const content = screen.getByRole('region', { name: 'Custom Kubernetes YAML content' });
  await custom.click();
  await expect.element(play).toBeDisabled();
  await userEvent.type(content.getByRole('textbox'), 'kind: Pod');
  await expect.element(play).toBeEnabled();
  await screen.getByRole('button', { name: 'Velkor Container Engine Runtime' }).click();
  // Back to the typed text, which must be enough to play without typing it again.
  await custom.click();
  await expect.element(play).toBeEnabled();
  await expect.element(content.getByText('kind: Pod')).toBeVisible();
});

test('typed YAML is still there when the page was loaded anew, but not for who has left the form', async () => {
  // A function, so that each poll looks at the latest call.
  const lastKept = () => vi.mocked(window.writeWindowStorage).mock.lastCall;
  windowStorage.set('kube-play', 'kind: Pod');
  const screen = await render(KubePlayScreen);
  // Shown without a click on the custom choice, as `KubePlay` starts with typed content when it is
  // given some.
  await expect.element(screen.getByText('kind: Pod')).toBeVisible();
  await expect.poll(lastKept).toEqual(['kube-play', 'kind: Pod']);
  // Leaving the form writes an empty text over the kept one.
  await screen.unmount();
  await expect.poll(lastKept).toEqual(['kube-play', '']);
});
