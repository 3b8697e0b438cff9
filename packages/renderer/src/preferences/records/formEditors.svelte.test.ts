/*
 * Checks the editors of number settings, and the list of audit results, without any saving behind
 * them. The settings are plain `EditedRecord` objects, so an accepted number can be read from
 * `value` at once and a refused one leaves its reason in `error`. Sizes are kept in bytes but
 * shown and typed in the unit that `quantityUnit` picks, so the tests set small typed numbers
 * against large stored ones.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import AuditResultList from '../AuditResultList.svelte';
import { EditedRecord } from './EditedRecord.svelte.ts';
import PreferenceRecordEditor from './PreferenceRecordEditor.svelte';
import SizeOrCpuRecordEditor from './SizeOrCpuRecordEditor.svelte';
import { sliderFillPercent } from './sliderFillPercent.ts';

type Setting = Partial<IConfigurationPropertyRecordedSchema>;

const settingOf = (record: Setting, value?: number) =>
  new EditedRecord(
    { id: 'a.b', title: '', parentId: '', type: 'number', description: 'Sample', ...record },
    value,
  );

// The columns are the setting, its value, the text shown, what is typed and the value that
// results. Typed numbers count in the unit shown: 1e11 reads as 100 GB, so `1500` means 1500 ×
// 1000³ = 1.5e12, which is just the maximum and still accepted.
test.each<[Setting, number, string, string, number]>([
  [{ format: 'memory' }, 3.5e9, '3.5GB', '4', 4e9],
  [{ format: 'diskSize' }, 1.2e12, '1.2TB', '2', 2e12],
  [{ format: 'diskSize', minimum: 1e9, maximum: 1.5e12 }, 1e11, '100GB', '1500', 1.5e12],
  [{ format: 'cpu', maximum: 8 }, 2, '2', '4', 4],
])('edits a size in its unit: %#', async (record, value, shown, typed, result) => {
  const setting = settingOf(record, value);
  const screen = await render(SizeOrCpuRecordEditor, { setting });
  // Spaces are dropped so that only number and unit count; a `cpu` has an empty unit symbol.
  expect(screen.container.textContent?.replaceAll(/\s/g, '')).toBe(shown);
  await screen.getByRole('button', { name: 'Edit' }).click();
  await screen.getByRole('textbox', { name: 'Sample' }).fill(typed);
  await screen.getByRole('button', { name: 'Save' }).click();
  expect(setting.value).toBe(result);
  await expect.element(screen.getByRole('button', { name: 'Edit' })).toHaveFocus();
});

test('a size that is out of bounds is refused, and a cancelled one is as exact as before', async () => {
  const setting = settingOf({ format: 'memory', maximum: 8e9 }, 3_456_789_012);
  const screen = await render(SizeOrCpuRecordEditor, { setting });
  await screen.getByRole('button', { name: 'Edit' }).click();
  const input = screen.getByRole('textbox', { name: 'Sample' });
  await expect.element(input).toHaveFocus();
  // Opening the editor must not write a rounded number back: 3.46 GB would make it 3_460_000_000.
  expect(setting.value).toBe(3_456_789_012);
  await input.fill('7');
  await input.fill('9');
  await expect.element(screen.getByRole('button', { name: 'Save' })).toBeDisabled();
  // The bound is told in the unit too: 8e9 / 1000³ = 8.
  expect(setting.error).toBe('The value cannot be greater than 8');
  await screen.getByRole('button', { name: 'Cancel' }).click();
  // Cancelling has to undo the accepted `7` as well as the error of the `9`.
  expect(setting).toMatchObject({ value: 3_456_789_012, error: '' });
});

test('a size that the administrator has locked is only shown', async () => {
  const screen = await render(SizeOrCpuRecordEditor, {
    setting: settingOf({ format: 'memory', locked: true }, 4e9),
  });
  await expect.element(screen.getByText('GB')).toBeVisible();
  await expect.element(screen.getByRole('button')).not.toBeInTheDocument();
});

test('the keys that end the editing of a size leave the form around it alone', async () => {
  const form = document.createElement('form');
  // With a submit button inside, even a hidden one, the browser submits a form on Enter in its
  // text field.
  form.append(Object.assign(document.createElement('input'), { type: 'submit', hidden: true }));
  document.body.append(form);
  // Should a submit get through, preventing its default keeps the browser from leaving the test
  // page.
  const leave = vi.fn((event: Event) => event.preventDefault());
  form.addEventListener('submit', leave);
  // Stands for a surrounding form that closes on Escape: the key bubbles up unless the editor
  // stops it.
  form.addEventListener('keydown', event => {
    if (event.key === 'Escape') leave(event);
  });
  const setting = settingOf({ format: 'cpu', maximum: 8 }, 2);
  const screen = await render(SizeOrCpuRecordEditor, { target: form, props: { setting } });
  const edit = async (text: string, key: string) => {
    await screen.getByRole('button', { name: 'Edit' }).click();
    await screen.getByRole('textbox', { name: 'Sample' }).fill(text);
    await userEvent.keyboard(key);
    await expect.element(screen.getByRole('button', { name: 'Edit' })).toHaveFocus();
  };
  await edit('4', '{Enter}');
  await edit('6', '{Escape}');
  // Enter took the `4`, and Escape dropped the `6`.
  expect(setting.value).toBe(4);
  expect(leave).not.toHaveBeenCalled();
  form.remove();
});

test('a number with a maximum can be chosen with a slider', async () => {
  const setting = settingOf({ minimum: 1, maximum: 5 }, 2);
  const screen = await render(PreferenceRecordEditor, { setting, enableSlider: true });
  const slider = screen.getByRole('slider', { name: 'Sample' });
  slider.element().focus();
  await userEvent.keyboard('{ArrowRight}');
  expect(setting.value).toBe(3);
  await expect.element(screen.getByText('3', { exact: true })).toBeVisible();
  // The value 2 lies a quarter of the way from 1 to 5: 100 × (2 − 1) / (5 − 1).
  expect(sliderFillPercent(1, 5, 2)).toBe('25.00');

  await screen.rerender({ setting: settingOf({ format: 'memory', maximum: 8e9 }, 3.5e9) });
  await expect.element(slider).toHaveAttribute('aria-valuetext', '3.5 GB');
  // Without arguments the range is 0 to 100 and the value its middle.
  expect(sliderFillPercent()).toBe('50.00');
  // An empty range gives `0` instead of a division by zero.
  expect(sliderFillPercent(1, 1, 1)).toBe('0');
});

test('what keeps a form from being sent comes first', async () => {
  const records = [
    { type: 'info' as const, record: 'all is well' },
    { type: 'error' as const, record: 'no memory' },
  ];
  const screen = await render(AuditResultList, { auditResult: { records } });
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Error: no memory');
  // The error was given second, so this order shows that it was moved up; the `s` flag lets the
  // dot match line breaks.
  expect(screen.container.textContent).toMatch(/no memory.*all is well/s);
});
