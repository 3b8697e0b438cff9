/*
 * Drives the deploy screen through whole deployments, with the page's answers playing the cluster.
 * The screen learns about its pod by polling, so a test changes an answer and then waits for the
 * screen to follow. The first test is about which context the requests go to, the second about how
 * failures come and go before and after the pod runs.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import type { V1ContainerStatus, V1Pod } from '@kubernetes/client-node';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { providerInfos } from '../../stores/providerInfos.ts';
import { page } from '../../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../../testing/providerRecords.ts';
import DeployToKubeScreen from './DeployToKubeScreen.svelte';

/**
 * The answer below reads this at each call, so a test can switch the current context while the
 * screen is open.
 */
let contextName: string;

beforeEach(() => {
  contextName = 'near';
  providerInfos.set([providerInfo({ containerConnections: [containerConnectionInfo()] })]);
  page.answer({
    generateVelkorKube: async () =>
      'kind: Pod\nmetadata: { name: web, labels: { app: web } }\nspec: { containers: [{ name: web, ports: [{ containerPort: 80, hostPort: 8080 }] }] }',
    kubernetesGetCurrentContextName: async () => contextName,
    kubernetesGetCurrentNamespace: async () => 'shop',
    kubernetesListNamespaces: async () => ({ items: [{ metadata: { name: 'shop' } }] }),
    getKubernetesRoutesGroup: async () => 'route.example',
    // Without support for the group the target has no routes, and the plan gets none.
    kubernetesIsAPIGroupSupported: async () => false,
    kubernetesCreatePod: async (_context, namespace, pod): Promise<V1Pod> => ({
      ...pod,
      metadata: { ...pod.metadata, namespace },
      status: { phase: 'Pending' },
    }),
    // The phase gives away which context was asked: reading the pod from any but `far` yields a
    // phase that the test doesn't expect.
    kubernetesReadNamespacedPod: async (name, namespace, context) => ({
      metadata: { name, namespace },
      status: { phase: context === 'far' ? 'Running' : 'Of a namesake' },
    }),
    kubernetesCreateService: async (_context, _namespace, service) => service,
    getConfigurationValue: async () => undefined,
    telemetryTrack: async () => {},
  });
});

test('a deployment that failed can be tried again, and nothing goes to a cluster that is not on the screen', async () => {
  const screen = await render(DeployToKubeScreen, { resourceId: 'a', engineId: 'e', type: 'container' });
  const deploy = screen.getByRole('button', { name: 'Deploy' });
  await screen.getByLabelText('Pod Name').fill('shop');
  contextName = 'far';
  // The screen was loaded with `near`, so this attempt is refused before anything is created. The
  // refusal also loads the target anew, which is why the next click goes to `far`.
  await deploy.click();
  await expect.element(screen.getByText(/has changed from "near" to "far"/)).toBeVisible();
  expect(window.kubernetesCreatePod).not.toHaveBeenCalled();

  // Fails once, after the pod has been created, so the next attempt has to go through the pod and
  // the service again.
  vi.mocked(window.kubernetesCreateService).mockRejectedValueOnce(new Error('exceeded quota'));
  await deploy.click();
  await expect.element(screen.getByText('exceeded quota')).toBeVisible();
  await deploy.click();
  await expect.poll(() => vi.mocked(window.kubernetesCreateService).mock.calls).toHaveLength(2);
  // Another program switches back meanwhile.
  contextName = 'near';
  const [context, namespace, service] = vi.mocked(window.kubernetesCreateService).mock.lastCall ?? [];
  // The host port 8080 becomes the port of the service and the container port 80 its target. The
  // selector has the name typed in, not the engine's `web`.
  expect([context, namespace, service?.spec]).toEqual([
    'far',
    'shop',
    { ports: [expect.objectContaining({ port: 8080, targetPort: 80 })], selector: { app: 'shop' } },
  ]);
  // The label has to follow the new name too, or the selector of the service would match no pod.
  expect(vi.mocked(window.kubernetesCreatePod).mock.lastCall?.[2].metadata?.labels).toEqual({ app: 'shop' });
  await expect.element(screen.getByText('Phase: Running')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Done' })).toBeVisible();
});

test('a pod is followed through failures, before and after it runs', async () => {
  const container = { name: 'web', image: '', imageID: '', ready: false, restartCount: 0 };
  // Replaces what the next poll reads; fields in `status` override those of the container above.
  const show = (phase: string, status: Partial<V1ContainerStatus>) =>
    page.answer({
      kubernetesReadNamespacedPod: async () => ({
        metadata: { name: 'web', namespace: 'shop' },
        status: { phase, containerStatuses: [{ ...container, ...status }] },
      }),
    });
  const wait = (reason: string, message: string) => ({ state: { waiting: { reason, message } } });
  const screen = await render(DeployToKubeScreen, { resourceId: 'a', engineId: 'e', type: 'container' });
  const deploy = screen.getByRole('button', { name: 'Deploy' });
  show('Pending', wait('CreateContainerConfigError', 'secret "db" not found'));
  await deploy.click();
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('CreateContainerConfigError: secret "db" not found');
  // A failure before the pod runs ends the deploying state, so the button is back, yet the polling
  // goes on.
  await expect.element(deploy).toBeVisible();
  // The pod recovers without another click, and the alert has to go.
  show('Pending', wait('ContainerCreating', ''));
  await expect.poll(() => screen.getByRole('alert').elements()).toEqual([]);
  show('Pending', wait('CreateContainerConfigError', 'secret "db" not found'));
  await expect.element(screen.getByRole('alert')).toBeVisible();
  // The same reason came twice in one attempt and is reported once. The filter leaves out the
  // event for the deployment itself, which has no error.
  expect(vi.mocked(window.telemetryTrack).mock.calls.filter(([, data]) => data?.errorMessage)).toHaveLength(
    1,
  );

  show('Running', { ready: true, state: { running: {} } });
  await expect.element(screen.getByText('Ready')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Done' })).toBeVisible();
  expect(screen.getByRole('alert').elements()).toEqual([]);

  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView');
  const lastState = { terminated: { reason: 'Error', exitCode: 3 } };
  // The phase stays `Running` while the container crashes again and again, so the failure is shown
  // without undoing the finished state.
  show('Running', { ...wait('CrashLoopBackOff', 'back-off 10s'), lastState, restartCount: 2 });
  await expect
    .element(screen.getByRole('listitem').filter({ hasText: '(Waiting)' }))
    .toHaveTextContent('web (Waiting) [CrashLoopBackOff] back-off 10s Restarts: 2 [Error] exit code 3');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('CrashLoopBackOff: back-off 10s');
  // An alert that comes up after the pod has run must not move the page.
  expect(scroll).not.toHaveBeenCalled();
  // Now the reading itself fails, and its message takes the place of the former one.
  page.answer({
    kubernetesReadNamespacedPod: async () => {
      throw new Error('pods "web" not found');
    },
  });
  await expect.element(screen.getByRole('alert')).toHaveTextContent('pods "web" not found');
});
