/*
 * Checks that the lists show all their columns, in order, at a fixed window size. The lists are
 * rendered with the page's real style sheet, since the widths depend on it, and squeezed into the
 * space that the navigation leaves: 1050 - 160 - 208 = 682 pixels. A column that is added or
 * widened can push another one out and fail here.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import { expect, test } from 'vitest';
import { page as browserPage } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { FakeCluster } from '../../testing/fakeCluster.ts';
import CronJobListScreen from '../cronJobs/CronJobListScreen.svelte';
import NodeListScreen from '../nodes/NodeListScreen.svelte';
import PvcListScreen from '../persistentVolumeClaims/PvcListScreen.svelte';
import KubeServiceListScreen from '../services/KubeServiceListScreen.svelte';

test.each([
  ['services', KubeServiceListScreen, 'Status Name Type Cluster IP Ports Age Actions'],
  ['nodes', NodeListScreen, 'Status Name Roles Version OS Kernel Age'],
  ['cronjobs', CronJobListScreen, 'Status Name Schedule Last scheduled Suspended Active Age Actions'],
  ['persistentvolumeclaims', PvcListScreen, 'Status Name Mode Storage Size Age Actions'],
] as const)(
  'the list of %s has all its columns in a window as large as at first',
  async (resource, List, titles) => {
    // Half a minute gives an age in seconds, a long text for its narrow column.
    const creationTimestamp = new Date(Date.now() - 30_000);
    new FakeCluster().set(resource, { metadata: { name: 'one', creationTimestamp } });
    await browserPage.viewport(1050, 700);
    const screen = await render(List);
    // What the two navigation bars leave.
    screen.container.style.width = `${1050 - 160 - 208}px`;
    const shown = (): string =>
      screen
        .getByRole('columnheader')
        .elements()
        .map(({ textContent }) => textContent.trim())
        .filter(Boolean)
        .join(' ');
    // Polls, because the columns settle only after the list has been laid out.
    await expect.poll(shown).toBe(titles);
    const age = screen.getByText(/^\d+ seconds$/).element();
    // A text that wrapped onto a second line would be higher than its cell.
    expect(age.scrollHeight).toBeLessThanOrEqual(age.clientHeight);
  },
);
