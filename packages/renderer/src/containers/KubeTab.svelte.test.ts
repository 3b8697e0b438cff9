/*
 * Checks how often the YAML tab of a container, a pod and a compose project asks for its YAML.
 * Each case publishes records to the stores, opens the details screen at /kube, publishes twice
 * more and compares the ids of the generateVelkorKube calls. The stores must be filled before the
 * screen is rendered, as it finds its subject in them.
 */
import '../testing/fakePage.ts';
import { tick } from 'svelte';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import ComposeDetailsScreen from '../compose/ComposeDetailsScreen.svelte';
import { router } from '../navigation/Router.ts';
import PodDetailsScreen from '../pods/PodDetailsScreen.svelte';
import { PodUtils } from '../pods/PodUtils.ts';
import { podsInfos } from '../pods/podsInfos.ts';
import { page } from '../testing/fakePage.ts';
import { composeLabels, sampleContainer } from '../testing/sampleContainer.ts';
import ContainerDetailsScreen from './ContainerDetailsScreen.svelte';
import { ContainerUtils } from './ContainerUtils.ts';
import { containersInfos } from './containersInfos.ts';

const engine = { engineId: 'velkor', engineName: 'Velkor', engineType: 'velkor', kind: 'velkor' } as const;

/** Containers of one project, and pods of the same ids. */
function publish(State: string, ...ids: string[]): void {
  const containers = ids.map(Id => sampleContainer({ ...engine, Id, State, Labels: composeLabels('shop') }));
  const pods = ids.map(Id => ({
    ...engine,
    Id,
    Name: `pod-${Id}`,
    Status: State,
    Created: '',
    Containers: [],
  }));
  containersInfos.set(containers.map(container => new ContainerUtils().getContainerInfoUI(container)));
  podsInfos.set(pods.map(pod => new PodUtils().getPodInfoUI(pod)));
}

// The last column lists the ids of each expected call. Only the project gains a member when
// container 2 appears, so only it asks again, with "1 2"; for the other two it is a stranger.
test.each([
  ['container', () => render(ContainerDetailsScreen, { containerID: '1' }), ['1']],
  ['pod', () => render(PodDetailsScreen, { podName: 'pod-1', engineId: 'velkor' }), ['1']],
  ['project', () => render(ComposeDetailsScreen, { composeName: 'shop', engineId: 'velkor' }), ['1', '1 2']],
])(
  'the YAML of a %s is made anew when it has another container, and for no other change',
  async (_, show, made) => {
    page.answer({
      generateVelkorKube: async () => '',
      getContainerInspect: async () => JSON.parse('{"Config":{},"State":{}}'),
      getContributedMenus: async () => [],
      telemetryPage: async () => {},
    });
    publish('created', '1');
    router.goto('/kube');
    await show();
    // Same id, other state: the records are new objects, but no further call may follow.
    publish('exited', '1');
    // Lets Svelte handle this change by itself; without the wait, both changes would arrive as
    // one.
    await tick();
    publish('exited', '1', '2');
    await tick();
    expect(vi.mocked(window.generateVelkorKube).mock.calls.map(([, ids]) => ids.join(' '))).toEqual(made);
  },
);
