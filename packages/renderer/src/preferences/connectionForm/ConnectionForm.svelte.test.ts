/*
 * Tests the form model without rendering anything: it chooses fields with update, changes their
 * values and looks at what reaches the run mock on submit. The bridge answers from two records,
 * one for the connection's own values and one for presets. Several tests hold back or delay
 * answers of the bridge, to check that updates and audits which overlap leave the form with the
 * latest state only.
 */
import '../../testing/fakePage.ts';
import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import { ContextValues } from '@velkor-desktop/core-api/context-values';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from '../../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../../testing/providerRecords.ts';
import { connectionOperationStates } from '../operations/connectionOperationStates.ts';
import { ConnectionForm } from './ConnectionForm.svelte.ts';

type Setting = IConfigurationPropertyRecordedSchema;

/**
 * Both connection scopes are set, so that the same records serve forms that create and forms that
 * change a connection.
 */
const setting = (id: string, more: Partial<Setting>): Setting => ({
  id,
  parentId: '',
  title: '',
  type: 'string',
  scope: ['ContainerProviderConnectionFactory', 'ContainerConnection'],
  ...more,
});
/**
 * For a new connection the last two never become fields: dockerized.name lacks the prefix with its
 * dot, docker., and docker.elsewhere has another scope. The field docker.extra comes and goes with
 * isExtra.
 */
const properties = [
  setting('docker.name', { default: 'one' }),
  setting('docker.cpus', { type: 'number', default: 'HOST_HALF_CPU_CORES', maximum: 'HOST_TOTAL_CPU' }),
  setting('docker.rootful', { type: 'boolean', default: false }),
  setting('docker.extra', { when: 'isExtra' }),
  setting('dockerized.name', {}),
  setting('docker.elsewhere', { scope: 'DEFAULT' }),
];
const provider = providerInfo();
const current: Record<string, unknown> = { 'docker.name': 'current' };
let presets: Record<string, unknown>;
const run = vi.fn(async () => {});

beforeEach(() => {
  // The mock is shared, so calls and rejections of one test must not reach the next.
  run.mockReset();
  presets = {};
  page.answer({
    // With a single core, the default of half the cores is expected to come out as 1.
    getOsCpu: async () => 1,
    getOsMemory: async () => 8e9,
    // The form catches this and goes on without the figure; the warning it logs is silenced below.
    getOsFreeDiskSize: () => Promise.reject(new Error('unknown')),
    auditConnectionParameters: async () => ({ records: [] }),
    getCancellableTokenSource: async () => 5,
    // The form passes the connection as scope when it asks for the connection's own value, and
    // nothing when it asks for a preset.
    getConfigurationValue: async (key, scope) => (scope ? current : presets)[key],
  });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

function getField(form: ConnectionForm, id: string) {
  const field = form.settings.find(candidate => candidate.id === id);
  if (!field) throw new Error(`There is no field ${id}`);
  return field;
}

test('a form has the fields of its own provider, and keeps what was typed while they change', async () => {
  const form = new ConnectionForm({ provider, propertyScope: 'ContainerProviderConnectionFactory', run });
  await form.update(properties, new ContextValues({ 'docker.rootful': true }));
  expect(form.settings.map(({ id, value }) => [id, value])).toEqual([
    ['docker.name', 'one'],
    ['docker.cpus', 1],
    // As the extension proposes.
    ['docker.rootful', true],
  ]);
  getField(form, 'docker.name').change('two');
  // Cloned records are equal but not identical, so the typed value can't depend on the identity of
  // a record.
  await form.update(structuredClone(properties), new ContextValues({ isExtra: true }));
  const described = properties.map(record => ({ ...record, description: 'In other words' }));
  await form.update(described, new ContextValues({ isExtra: true }));
  expect(form.settings).toHaveLength(4);
  // A hasty user creates twice.
  await Promise.all([form.submit(), form.submit()]);
  // Numbers are sent as text, a boolean stays one, and a field without a value is sent as an empty
  // string.
  const values = { 'docker.name': 'two', 'docker.cpus': '1', 'docker.rootful': true, 'docker.extra': '' };
  expect(run).toHaveBeenCalledExactlyOnceWith(
    '0',
    values,
    expect.anything(),
    expect.any(Function),
    5,
    form.taskId,
  );
  expect(form.operation?.isSuccessful).toBe(true);
});

test('the provider judges no field that has no value yet, when the settings change while the form opens', async () => {
  const audit = vi.fn(async () => ({ records: [] }));
  page.answer({
    auditConnectionParameters: audit,
    // Resolves to undefined after 10 ms, so the fields fall back to their defaults, but late
    // enough for a second update to begin.
    getConfigurationValue: async () => new Promise(resolve => setTimeout(resolve, 10)),
  });
  const form = new ConnectionForm({ provider, propertyScope: 'ContainerProviderConnectionFactory', run });
  const opening = form.update(properties, new ContextValues());
  // At 5 ms the first update still waits for its values. The second makes it outdated, so it
  // returns before it sets fields or asks the provider.
  await new Promise(resolve => setTimeout(resolve, 5));
  await Promise.all([opening, form.update(properties, new ContextValues())]);
  const values = { 'docker.name': 'one', 'docker.cpus': '1', 'docker.rootful': false };
  expect(audit).toHaveBeenCalledExactlyOnceWith('0', values);
});

test('a new connection gets what the administrator has preset, whatever the extension proposes', async () => {
  // The preset false must win over the proposed true, so a stored value may be passed over only
  // when it is missing, not when it is falsy. There is no preset for docker.cpus, which keeps its
  // default.
  presets = { 'docker.name': 'theirs', 'docker.rootful': false };
  const form = new ConnectionForm({ provider, propertyScope: 'ContainerProviderConnectionFactory', run });
  await form.update(properties, new ContextValues({ 'docker.rootful': true }));
  await form.submit();
  expect(run.mock.lastCall?.at(1)).toEqual({
    'docker.name': 'theirs',
    'docker.cpus': '1',
    'docker.rootful': false,
  });
});

test('a change sends only what the user has changed, since a running engine may restart for it', async () => {
  const form = new ConnectionForm({
    provider,
    propertyScope: 'ContainerConnection',
    connection: containerConnectionInfo(),
    run,
  });
  await form.update(properties, new ContextValues());
  const name = getField(form, 'docker.name');
  expect(name.value).toBe('current');
  // Changed and changed back, the name equals its initial value again and is not sent.
  name.change('other');
  name.change('current');
  getField(form, 'docker.cpus').change(2);
  run.mockRejectedValueOnce(new Error('it does not start again'));
  await form.submit();
  expect(run.mock.lastCall?.at(1)).toEqual({ 'docker.cpus': '2' });
  // It may have taken the value all the same.
  getField(form, 'docker.cpus').change(1);
  // The first submit made the sent field forget its initial value before the operation ran. So 1
  // counts as a change, although the field began with it.
  await form.submit();
  expect(run.mock.lastCall?.at(1)).toEqual({ 'docker.cpus': '1' });
});

test('a form has what can be changed of its own connection', async () => {
  // The name to compare comes from the form's own connection, which update adds to the context.
  // The list holds only other, so the field is missing for default.
  const limit = setting('docker.limit', { when: 'selectedProviderConnectionName in docker.limited' });
  const context = new ContextValues({ 'docker.limited': ['other'] });
  const listFields = async (name: string) => {
    const connection = containerConnectionInfo({ name });
    const form = new ConnectionForm({ provider, propertyScope: 'ContainerConnection', connection, run });
    await form.update([limit], context);
    return form.settings.map(({ id }) => id);
  };
  expect([await listFields('default'), await listFields('other')]).toEqual([[], ['docker.limit']]);
});

test('only the answer to the present values decides whether they can be sent', async () => {
  const form = new ConnectionForm({ provider, propertyScope: 'ContainerProviderConnectionFactory', run });
  await form.update(properties, new ContextValues());
  const answers: ((isValid: boolean) => void)[] = [];
  page.answer({
    auditConnectionParameters: () =>
      new Promise(resolve => {
        // One record of type error is enough to make the form invalid.
        answers.push(isValid => resolve({ records: isValid ? [] : [{ type: 'error', record: 'taken' }] }));
      }),
  });
  getField(form, 'docker.name').change('a');
  getField(form, 'docker.name').change('ab');
  // The second question is answered first, and the answer to the first, for the value a, comes
  // late. Its number is no longer the latest, so it must not make the form valid again.
  answers[1]?.(false);
  await vi.waitFor(() => expect(form.isValid).toBe(false));
  answers[0]?.(true);
  await Promise.resolve();
  await form.submit();
  expect(run).not.toHaveBeenCalled();
  getField(form, 'docker.name').change('abc');
  // Begun while the form still counts as invalid: submit waits for the pending answer before it
  // looks at the validity.
  const submitted = form.submit();
  answers[2]?.(true);
  await submitted;
  expect(run).toHaveBeenCalledOnce();
});

test('the provider hears of fields that come later, and may take its time', async () => {
  vi.useFakeTimers();
  // Runs even if the test fails, so that no later test is left with fake timers.
  onTestFinished(() => void vi.useRealTimers());
  const audit = vi.fn(() => new Promise<never>(() => {}));
  page.answer({ auditConnectionParameters: audit });
  const form = new ConnectionForm({ provider, propertyScope: 'ContainerProviderConnectionFactory', run });
  const opened = form.update(properties, new ContextValues());
  // As the audit never settles, only the form's own patience of 5000 ms can end the loading.
  await vi.advanceTimersByTimeAsync(5000);
  await opened;
  expect(form.isLoading).toBe(false);
  // The first true brings a field the provider hasn't heard of and causes the second audit. Then
  // false brings nothing new, and by the last true the field is known, so there are two calls in
  // all.
  for (const isExtra of [true, false, true]) await form.update(properties, new ContextValues({ isExtra }));
  expect(audit.mock.calls).toEqual([
    ['0', expect.not.objectContaining({ 'docker.extra': '' })],
    ['0', expect.objectContaining({ 'docker.extra': '' })],
  ]);
});

test('each form is found again by its own number, until its own panel is closed', async () => {
  // Both forms share one purpose, so nothing but the task id can tell their operations apart.
  const purpose = { provider, propertyScope: 'ContainerProviderConnectionFactory', run } as const;
  const forms = [new ConnectionForm(purpose), new ConnectionForm(purpose)];
  run.mockRejectedValue(new Error('no memory'));
  for (const form of forms) {
    await form.update(properties, new ContextValues());
    getField(form, 'docker.cpus').change(form === forms[0] ? 3 : 4);
    await form.submit();
    expect(form.operation?.error).toBe('no memory');
    expect(getField(form, 'docker.name').value).toBe('one');
  }
  // Removes the entry under the first form's id and must leave the second one's in place.
  forms[0]?.forgetOperation();
  const [first, second] = forms.map(({ taskId }) => connectionOperationStates.get(taskId));
  expect(first).toBeUndefined();
  const again = new ConnectionForm(purpose, second);
  await again.update(properties, new ContextValues());
  // The value comes from the data of the failed operation, where it is the text 4; for a number
  // field the form turns it back into a number.
  expect(getField(again, 'docker.cpus').value).toBe(4);
  expect(again.taskId).toBe(forms[1]?.taskId);
});
