/*
 * Checks how `kubernetesExec` maps its callbacks and channels, and which handlers a `KubeConfig`
 * can serve as by its types alone.
 */
import type { KubeConfig } from '@kubernetes/client-node';
import { expect, expectTypeOf, test } from 'vitest';
import type { HandlersOf } from './area.ts';
import { kubernetes } from './kubernetes.ts';

test("a pod's terminal keeps output, errors and the end apart", () => {
  const heard: string[] = [];
  const scope = { contextName: 'kind', namespace: 'default' };
  const { listener, request } = kubernetes.operations.kubernetesExec.open(
    'web-1',
    'nginx',
    scope,
    text => heard.push(`out ${text}`),
    text => heard.push(`error ${text}`),
    () => heard.push('closed'),
  );
  // Only the caller id follows the scope; the three callbacks stay in the page.
  expect(request(4)).toEqual(['web-1', 'nginx', scope, 4]);
  listener.onError('denied');
  listener.onData('$ ');
  listener.onEnd();
  expect(heard).toEqual(['error denied', 'out $ ', 'closed']);
  // The default channel joins the area, the operation's `name` and the listener's method.
  expect(kubernetes.replyChannel('kubernetesExec', 'onData')).toBe(
    'kubernetes-client:execIntoContainer-onData',
  );
  // The end departs from that pattern through the `replies` option.
  expect(kubernetes.replyChannel('kubernetesExec', 'onEnd')).toBe(
    'kubernetes-client:execIntoContainer-onClose',
  );
});

test('the kubeconfig can answer the page, except with credentials', () => {
  type Client = HandlersOf<typeof kubernetes>;
  // Handler names drop the area's `kubernetes` prefix, so `kubernetesGetContexts` becomes
  // `getContexts`. These expectations count only when types are checked.
  expectTypeOf<KubeConfig>().toExtend<Pick<Client, 'getContexts' | 'getClusters'>>();
  expectTypeOf<KubeConfig>().not.toExtend<Pick<Client, 'getUsers'>>();
});
