/*
 * Names addresses after a small navigation, in which one entry has another below it, so that
 * breadcrumbs of one and two names occur.
 */
import '../../testing/fakePage.ts';
import { expect, test } from 'vitest';
import type { NavigationEntry } from '../navigationBar/NavigationEntry.ts';
import { historyEntryLabel, routeLabel } from './describeEntry.ts';

function entry(name: string, link: string, items?: NavigationEntry[]): NavigationEntry {
  return { name, link, tooltip: name, type: 'entry', counter: 0, destinations: [], items };
}

const navigation = [
  entry('Containers', '/containers'),
  entry('Pods', '/pods'),
  entry('Kubernetes', '/kubernetes', [entry('Deployments', '/kubernetes/deployments')]),
];

// With velkor as the second part, the name is the third: web. The address /kubernetes/dashboard
// has too few parts to name an object. An escaped slash is decoded, and counts towards the 20
// letters that are kept.
test.each([
  ['/', 'Dashboard'],
  ['/containers/0123abcd/logs', 'Containers → 0123abcd → Logs'],
  ['/containers/a%2Fvery-long-name-of-a-container', 'Containers → a/very-long-name-of-...'],
  ['/pods/velkor/web/unix%3Aa/summary', 'Pods → web → Summary'],
  ['/kubernetes/deployments/web/default/summary', 'Kubernetes → Deployments → web → Summary'],
  ['/kubernetes/dashboard', 'Kubernetes'],
  ['/extensions?screen=catalog/x', 'Extensions'],
  ['/preferences/resources', 'Resources'],
  ['/preferences/default/a.b', 'Preferences'],
])('%s is called %s', (url, name) => {
  expect(routeLabel(url, navigation).name).toBe(name);
});

test("a state of an extension's page is called after both", () => {
  const extensionEntry = { extensionId: 'a.b', id: '1', label: 'A label of more than 24 letters' };
  // The extension isn't in the list, so its label stands alone, without an icon.
  const { name, icon } = historyEntryLabel({ url: '/', extensionEntry }, { navigation, extensions: [] });
  expect([name, icon]).toEqual(['A label of more than 24 ...', undefined]);
});
