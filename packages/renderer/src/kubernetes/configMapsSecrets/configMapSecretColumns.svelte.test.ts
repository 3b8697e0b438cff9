/*
 * Renders one secret in the real table and measures in a browser whether its long type stays
 * inside its cell. The row comes from `getConfigMapSecretUI` and `toKubernetesRow`, the columns
 * from `configMapSecretColumns`. The viewport has a fixed size, as the width of the column depends
 * on it.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import { Row, Table } from '@velkor-desktop/ui';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { toKubernetesRow } from '../KubernetesRow.ts';
import { type ConfigMapSecretUI, getConfigMapSecretUI } from './ConfigMapSecretUtils.ts';
import { configMapSecretColumns } from './configMapSecretColumns.ts';

test('a long type stays within its column', async () => {
  const type = 'kubernetes.io/service-account-token';
  const secret = { kind: 'Secret', metadata: { name: 'robot', namespace: 'default' }, type };
  const scope = { contextName: 'kind', namespace: 'default' };
  const data = [toKubernetesRow(secret, scope, getConfigMapSecretUI(secret))];
  await page.viewport(840, 600);
  const screen = await render(Table<ConfigMapSecretUI>, {
    ...{ kind: 'secrets', columns: configMapSecretColumns, data, row: new Row<ConfigMapSecretUI>({}) },
  });
  const label = screen.getByText(type);
  await expect.element(label).toBeVisible();
  // A missing element counts as 0, so a visible label without a cell around it fails the
  // comparison instead of passing it.
  const right = (element?: Element | null) => element?.getBoundingClientRect().right ?? 0;
  const cell = label.element().closest('[role=cell]');
  await expect.poll(() => right(label.element())).toBeLessThanOrEqual(right(cell));
});
