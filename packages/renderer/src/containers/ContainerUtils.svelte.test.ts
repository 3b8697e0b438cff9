/*
 * Checks what ContainerUtils derives from an engine's container record: names, short images,
 * ports, uptimes, links, groups, icons and search words. The cases mostly build a record with
 * sampleContainer, override the fields that matter and compare the result with literal values. One
 * ContainerUtils serves them all, since it keeps nothing between calls. The clock is frozen, as
 * uptimes are counted from the current time.
 */
import { ContextValues } from '@velkor-desktop/core-api/context-values';
import type { ViewInfo } from '@velkor-desktop/core-api/view';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { composeLabels, sampleContainer } from '../testing/sampleContainer.ts';
import { ContainerUtils } from './ContainerUtils.ts';

const utils = new ContainerUtils();
const NOW = Date.parse('2024-05-01T10:00:00Z');
/**
 * Without a public port the entry stands for one that the container exposes but doesn't publish.
 */
const port = (PublicPort?: number, IP = '0.0.0.0') => ({ IP, PrivatePort: 80, PublicPort, Type: 'tcp' });

beforeEach(() => vi.useFakeTimers({ now: NOW }));
afterEach(() => vi.useRealTimers());

// Just the first match of the project and its dash is removed: /shop-shop-1 loses its slash, then
// one "shop-", and "shop-1" remains. A name without the project in it stays whole.
test.each([
  { Names: [], name: '' },
  { Names: ['/shop-web-1'], Labels: composeLabels('shop'), name: 'web-1' },
  { Names: ['/shop-shop-1'], Labels: composeLabels('shop'), name: 'shop-1' },
  { Names: ['/other'], Labels: composeLabels('shop'), name: 'other' },
])('the container $Names is called "$name"', ({ name, ...fields }) => {
  expect(utils.getName(sampleContainer(fields))).toBe(name);
});

test('an image by its digest is cut after the first digits, unless there is nothing before the digest', () => {
  const digest = `@sha256:${'0123456789abcdef'.repeat(4)}`;
  expect(utils.getShortImage(sampleContainer({ Image: `shop/web${digest}` }))).toBe(
    'shop/web@sha256:0123456',
  );
  // Here the mark is at index 0, with no name before it, so the digest stays whole.
  expect(utils.getShortImage(sampleContainer({ Image: digest }))).toBe(digest);
});

test('a port that the engine lists for IPv4 and IPv6 is one port', () => {
  // The third entry has no public port and drops out of every result. The second differs from the
  // first only in its address, so it stays in the ports but adds no second 8080 to the texts.
  const ports = [port(8080), port(8080, '::'), port(), port(8443)];
  expect(utils.getContainerInfoUI(sampleContainer({ Ports: ports }))).toMatchObject({
    ports: [ports[0], ports[1], ports[3]],
    portsAsString: '8080, 8443',
    displayPort: 'PORTS 8080,8443',
    hasPublicPort: true,
    openingUrl: 'http://localhost:8080',
  });
  expect(utils.getDisplayPort(sampleContainer({ Ports: [port(80), port(80, '::')] }))).toBe('PORT 80');
  // 8080 is opened although 8443 comes first in the list: the engine's order doesn't decide.
  expect(utils.getOpeningUrl(sampleContainer({ Ports: [port(8443), port(8080)] }))).toBe(
    'http://localhost:8080',
  );
  expect(utils.getOpeningUrls(sampleContainer({ Ports: [port()] }))).toEqual([]);
});

test('only a running container has an uptime', () => {
  const running = utils.getContainerInfoUI(sampleContainer());
  // The clock stands at 10:00 and the sample started at 08:00, hence the two hours.
  expect([running.uptime, utils.getUpDate(running)]).toEqual(['2 hours', new Date('2024-05-01T08:00:00Z')]);
  const stopped = utils.getContainerInfoUI(sampleContainer({ State: 'exited' }));
  expect([stopped.uptime, utils.getUpDate(stopped)]).toEqual(['', undefined]);
});

// The name travels as base64 in which + and / are escaped: the third row's Pj4+Pz8/ would
// otherwise add a segment to the path. The last three images are an id, the beginning of the id
// 123, and empty, so they have no page of their own.
test.each([
  ['nginx', '/images/sha256:123/docker.default/bmdpbng=/summary'],
  ['a?b>', '/images/sha256:123/docker.default/YT9iPg==/summary'],
  ['>>>???', '/images/sha256:123/docker.default/Pj4%2BPz8%2F/summary'],
  ['sha256:123', '/images/sha256:123/docker.default'],
  ['12', '/images/sha256:123/docker.default'],
  ['', '/images/sha256:123/docker.default'],
])('the image %s leads to %s', (Image, href) => {
  expect(utils.getImageHref(sampleContainer({ Image }))).toBe(href);
});

test('groups containers by project and engine, by pod, and else leaves them alone', () => {
  const pod = { id: 'p1', name: 'pod', status: 'Degraded', engineId: 'velkor.machine' };
  const groups = utils.getContainerGroups(
    [
      sampleContainer({ Labels: composeLabels('shop') }),
      sampleContainer({ pod }),
      sampleContainer({ Labels: composeLabels('shop'), State: 'exited', pod }),
      sampleContainer({ Labels: composeLabels('shop'), engineId: 'docker.other' }),
      sampleContainer({ Status: 'Up 2 hours' }),
      sampleContainer(),
    ].map(info => utils.getContainerInfoUI(info)),
  );
  // The third container has both a project and a pod. The project wins, so "shop" counts two
  // containers, and one of them being exited makes it STOPPED. The same project on docker.other is
  // a separate group.
  expect(
    groups.map(({ type, name, status, allContainersCount }) => [type, name, status, allContainersCount]),
  ).toEqual([
    ['compose', 'shop', 'STOPPED', 2],
    ['pod', 'pod', 'DEGRADED', 1],
    ['compose', 'shop', 'RUNNING', 1],
    ['standalone', 'web', 'UP 2 HOURS', 1],
    ['standalone', 'web', '', 1],
  ]);
});

test('the first contributed icon that applies to the container and names an icon is its own', () => {
  const named = (name: string): string => `\${${name}}`;
  const view = (icon: string, when?: string): ViewInfo => ({
    extensionId: 'sample',
    viewId: 'icons/containersList',
    value: { icon, when },
  });
  const cluster = utils.getContainerInfoUI(sampleContainer({ Labels: { 'io.x-k8s.kind.cluster': 'a' } }));
  // For the cluster the first condition fails, and the second view applies but holds a plain class
  // instead of a reference, so the third decides. Without the cluster's label that one fails as
  // well, and nothing is left.
  const views = [
    view(named('other'), 'containerImageName == other'),
    view('fas fa-cube'),
    view(named('kind-icon'), 'io.x-k8s.kind.cluster in containerLabelKeys'),
  ];
  expect(utils.iconClass(cluster, new ContextValues(), views)).toBe('velkor-desktop-icon-kind-icon');
  expect(
    utils.iconClass(utils.getContainerInfoUI(sampleContainer()), new ContextValues(), views),
  ).toBeUndefined();
});

test('the words of the search field', () => {
  expect(utils.filterSetRunning('')).toBe(' is:running');
  const search = utils.filterSetStopped('web is:running');
  expect(search).toBe('web is:stopped');
  expect([utils.filterIsRunning(search), utils.filterIsStopped(search), utils.filterIsAll(search)]).toEqual([
    false,
    true,
    false,
  ]);
  // No filter here sets is:paused, yet it isn't free text either, as it begins with the mark.
  expect(utils.filterSearchTerm(`${search} is:paused`)).toBe('web');
  expect(utils.filterResetSearchTerm(search)).toBe('is:stopped');
  expect(utils.filterResetRunning(search)).toBe('web');
});

test('the share of the memory in two decimals', () => {
  expect(utils.getMemoryPercentageUsageTitle(12.3456, 1_000_000)).toBe('12.35% (1 MB)');
});
