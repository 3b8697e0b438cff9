/*
 * Sends addresses through the real router and checks which screen the route table picks and with
 * what props. The frame draws the table, a probe writes the chosen screen as text, and the tests
 * poll that text because screens load asynchronously. Router, contexts and page trail are stores
 * shared by the tests, so a test starts from what the setup below puts into them.
 */
import '../testing/fakePage.ts';
import { get } from 'svelte/store';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { kubernetesContexts } from '../kubernetes/context/kubernetesContexts.ts';
import { currentPage, history, lastPage, lastSubmenuPages } from '../navigation/pageTrail.ts';
import { router } from '../navigation/Router.ts';
import { page } from '../testing/fakePage.ts';
import RouteTableFrame from '../testing/RouteTableFrame.svelte';

vi.mock('../navigation/LazyScreen.svelte', () => import('../testing/ScreenProbe.svelte'));

const context = { name: 'kind', cluster: 'kind', user: 'me', currentContext: true };

beforeEach(() => {
  page.answer({ telemetryPage: async () => {} });
  // The router outlives a test, so without this the next one would begin at the address where the
  // last one ended.
  router.goto('/');
  // One test leaves no context current, and the Kubernetes pages give way to their dashboard then.
  kubernetesContexts.set([context]);
});

// The probe writes a screen's name, then its props as JSON. Parts of a path are split first and
// decoded afterwards: "a%2Fb" stays one part and arrives as "a/b", while "100%", which can't be
// decoded, arrives unchanged. Queries are converted as well: "taskId=7" becomes the number 7, a
// task that is not given becomes null, "a.b%2Cc.d" becomes a list of two, and an unknown "screen"
// falls back to "installed".
test.each([
  ['/', 'DashboardScreen'],
  ['/containers/?filter=a%20b', 'ContainerListScreen {"searchTerm":"a b"}'],
  ['/containers/7/export', 'ContainerExportScreen {"containerID":"7"}'],
  ['/containers/7/', 'ContainerDetailsScreen {"containerID":"7"}'],
  ['/containers/7/logs', 'ContainerDetailsScreen {"containerID":"7"}'],
  ['/images/build?taskId=7', 'BuildImageScreen {"taskId":7}'],
  ['/images/build', 'BuildImageScreen {"taskId":null}'],
  ['/images/sha256:7/docker.a', 'ImageListScreen {"searchTerm":"sha256:7","imageEngineId":"docker.a"}'],
  [
    '/images/7/docker.a%20b/YT8%2F/run/basic',
    'RunImageScreen {"imageID":"7","engineId":"docker.a b","base64RepoTag":"YT8/"}',
  ],
  ['/images/7/e/YQ==/summary', 'ImageDetailsScreen {"imageID":"7","engineId":"e","base64RepoTag":"YQ=="}'],
  ['/networks/create/basic', 'NetworkCreateScreen'],
  ['/pods/velkor/a%2Fb/c%2Fd/logs', 'PodDetailsScreen {"podName":"a/b","engineId":"c/d"}'],
  ['/volumes/100%/e/summary', 'VolumeDetailsScreen {"volumeName":"100%","engineId":"e"}'],
  ['/secrets/e%20f/a%2Fb/summary', 'SecretDetailsScreen {"secretId":"a/b","engineId":"e f"}'],
  [
    '/compose/deploy-to-kube/web/e',
    'DeployToKubeScreen {"resourceId":"web","engineId":"e","type":"compose"}',
  ],
  ['/global-onboarding?ids=a.b%2Cc.d', 'OnboardingScreen {"extensionIds":["a.b","c.d"],"global":true}'],
  ['/extensions?screen=catalog&searchTerm=kind', 'ExtensionsScreen {"searchTerm":"kind","screen":"catalog"}'],
  ['/extensions?screen=other', 'ExtensionsScreen {"searchTerm":"","screen":"installed"}'],
  ['/webviews/7', 'WebviewHostScreen {"id":"7"}'],
  ['/kubernetes/nodes/a/summary', 'NodeDetailsScreen {"name":"a"}'],
  ['/kubernetes/ingressesRoutes/route/a/b/kube', 'RouteDetailsScreen {"name":"a","namespace":"b"}'],
  ['/help', ''],
])('%s shows %s', async (url, shown) => {
  const screen = await render(RouteTableFrame);
  router.goto(url);
  // The screen itself is loaded for its name, which takes a while the first time.
  await expect.poll(() => screen.container.textContent?.trim()).toBe(shown);
});

test('"/kubernetes" leads to the page last visited there, or to the dashboard while no context is current', async () => {
  const screen = await render(RouteTableFrame);
  // Every matcher called on this polls afresh, so one handle serves for the three states in turn.
  const shown = expect.poll(() => screen.container.textContent?.trim());
  router.goto('/kubernetes');
  await shown.toBe('KubernetesDashboardScreen');
  expect(get(router).url).toBe('/kubernetes/dashboard');

  lastSubmenuPages.set({ Kubernetes: '/kubernetes/jobs' });
  router.goto('/kubernetes');
  await shown.toBe('JobListScreen');
  // Nothing navigates here: the loss of the current context alone must replace the list of jobs.
  kubernetesContexts.set([{ ...context, currentContext: false }]);
  await shown.toBe('KubernetesDashboardScreen');
});

test('the trail of pages tells where closing one leads', async () => {
  await render(RouteTableFrame);
  const trail = (): unknown => [
    get(history).map(({ path }) => path),
    get(lastPage).path,
    get(currentPage).name,
  ];

  router.goto('/images');
  router.goto('/containers');
  // The trail is right as soon as goto returns, before the screen is drawn. A list starts the
  // history anew, yet the last page is still the one before it.
  expect(trail()).toEqual([['/containers'], '/images', 'Containers']);
  await expect.poll(() => document.body.textContent).toContain('ContainerListScreen');

  router.goto('/containers/7/summary');
  // Details are added below their list, under "/containers/7" without the tab "summary", so that
  // changing tabs need not lengthen the trail.
  expect(trail()).toEqual([['/containers', '/containers/7'], '/containers', 'Container Details']);

  router.goto('/containers/7/export');
  // The export page is not added to the history, and closing it leads to the list, not to the
  // details it was opened from.
  expect(trail()).toEqual([['/containers'], '/containers', 'Export Container']);
});
