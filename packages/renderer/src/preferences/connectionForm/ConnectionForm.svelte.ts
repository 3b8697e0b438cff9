import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import type { ContextValues } from '@velkor-desktop/core-api/context-values';
import type {
  AuditResult,
  ConnectionParameters,
  ProviderConnectionInfo,
} from '@velkor-desktop/core-api/provider-connection-info';
import { scopeIncludes } from '../../configuration/scopeIncludes.ts';
import { evaluateWhen } from '../../context/evaluateWhen.ts';
import { trackUsage } from '../../telemetry/trackUsage.ts';
import { addConnectionContext } from '../connections/addConnectionContext.ts';
import { type ConnectionFormPurpose, ConnectionOperation } from '../operations/ConnectionOperation.svelte.ts';
import { connectionOperationStates, nextConnectionTaskId } from '../operations/connectionOperationStates.ts';
import { effectiveNumberDefault } from '../records/effectiveNumberDefault.ts';
import { FormSetting } from './FormSetting.svelte.ts';
import { type HostFigures, resolveHostValues } from './resolveHostValues.ts';

/** What the user did instead of going on: with a new connection, and with one that is there. */
const EVENTS = {
  cancelled: [
    'createNewProviderConnectionRequestUserCanceled',
    'updateProviderConnectionRequestUserCanceled',
  ],
  closed: ['createNewProviderConnectionPageUserClosed', 'updateProviderConnectionPageUserClosed'],
} as const;

/** An extension that doesn't answer can't keep the user from going on. */
const AUDIT_PATIENCE = 5000;

/** The values with which a connection is created or changed, and the operation that does it. */
export class ConnectionForm {
  settings = $state.raw<FormSetting[]>([]);
  isLoading = $state(true);
  /** What the provider says to the values. */
  audit = $state.raw<AuditResult>({ records: [] });
  operation = $state.raw<ConnectionOperation>();

  readonly isValid = $derived(
    this.audit.records.every(({ type }) => type !== 'error') && this.settings.every(({ error }) => !error),
  );
  /** What the provider says to the last change, as long as that isn't known. */
  auditing = $state.raw<Promise<void>>();

  readonly taskId: number;
  /** Also of fields that are not shown at the moment. */
  readonly #settings = new Map<string, FormSetting>();
  readonly #hostFigures: Promise<HostFigures>;
  /** The fields of which the provider has heard. */
  readonly #audited = new Set<string>();
  #updates = 0;
  #audits = 0;

  /** With an operation it goes on from that. */
  constructor(
    readonly purpose: ConnectionFormPurpose,
    operation?: ConnectionOperation,
  ) {
    this.taskId = operation?.taskId ?? nextConnectionTaskId();
    this.operation = operation;
    this.#hostFigures = readHostFigures();
  }

  get isUpdate(): boolean {
    return this.purpose.connection !== undefined;
  }

  /** Chooses the fields. Those that were there keep what was typed into them. */
  async update(properties: readonly IConfigurationPropertyRecordedSchema[], context: ContextValues) {
    const update = ++this.#updates;
    const { provider, propertyScope, connection } = this.purpose;
    const values = connection ? addConnectionContext(context, connection) : context;
    const hostFigures = await this.#hostFigures;
    const settings = await Promise.all(
      properties
        .filter(
          record => scopeIncludes(propertyScope, record.scope) && record.id?.startsWith(`${provider.id}.`),
        )
        .filter(record => evaluateWhen(record.when, values) && !(this.isUpdate && record.readonly))
        .map(record => this.#createSetting(resolveHostValues(record, hostFigures), context)),
    );
    if (update !== this.#updates) return;
    this.settings = settings;
    // Only now: an update that began meanwhile would take them without their values.
    for (const setting of settings) this.#settings.set(setting.id, setting);
    const isNews = this.isLoading || settings.some(({ id }) => !this.#audited.has(id));
    if (isNews && !this.isUpdate) this.#auditSoon();
    if (this.isLoading) await this.auditing;
    this.isLoading = false;
  }

  async #createSetting(
    record: IConfigurationPropertyRecordedSchema,
    context: ContextValues,
  ): Promise<FormSetting> {
    const { id = '' } = record;
    const known = this.#settings.get(id)?.withRecord(record);
    if (known) return known;
    const setting = new FormSetting(record, () => this.#auditSoon());
    const former = this.operation?.formData[id];
    if (former === undefined) {
      setting.initialize(await this.#readInitialValue(record, context));
    } else {
      const isNumber = record.type === 'number' || record.type === 'integer';
      setting.value = isNumber && former !== '' ? Number(former) : former;
    }
    return setting;
  }

  async #readInitialValue(
    record: IConfigurationPropertyRecordedSchema,
    context: ContextValues,
  ): Promise<unknown> {
    const { id = '', type } = record;
    const { connection } = this.purpose;
    // Without a value of its own it gets what the administrator has preset.
    const stored = (connection && (await readStored(id, connection))) ?? (await readStored(id));
    if (stored !== undefined) return stored;
    // Extensions can propose what suits the moment.
    const proposed = context.getValue(id);
    if (proposed !== undefined) return proposed;
    // Otherwise what its editor shows from the start.
    if (type === 'number' || type === 'integer') {
      return effectiveNumberDefault(record) ?? record.minimum ?? 0;
    }
    return record.default ?? (type === 'string' ? record.enum?.[0] : undefined);
  }

  #auditSoon(): void {
    const isLate = new Promise<void>(resolve => setTimeout(resolve, AUDIT_PATIENCE));
    const auditing = Promise.race([this.#audit(), isLate]).finally(() => {
      if (this.auditing === auditing) this.auditing = undefined;
    });
    this.auditing = auditing;
  }

  async #audit(): Promise<void> {
    const audit = ++this.#audits;
    try {
      for (const { id } of this.settings) this.#audited.add(id);
      const values = getValues(this.settings);
      const result = await window.auditConnectionParameters(this.purpose.provider.internalId, values);
      // A slow answer to former values says nothing of the present ones.
      if (audit === this.#audits) this.audit = result;
    } catch (error: unknown) {
      console.warn('The values of the form could not be checked', error);
    }
  }

  /** Resolves when the operation has ended, however that was. */
  async submit(): Promise<void> {
    // Whoever types quickly needn't wait for what the provider says to it.
    while (this.auditing) await this.auditing;
    if (!this.isValid || this.operation?.isRunning) return;
    // An engine that runs may be restarted for each value that is sent.
    const sent = this.settings.filter(({ isModified }) => !this.isUpdate || isModified);
    const values = getValues(sent);
    for (const setting of sent) setting.forgetInitial();
    this.forgetOperation();
    const operation = new ConnectionOperation(this.taskId, this.purpose, values);
    connectionOperationStates.set(this.taskId, operation);
    this.operation = operation;
    await operation.run();
  }

  async cancel(): Promise<void> {
    await this.operation?.cancel();
    this.track('cancelled');
  }

  /** The form is as before the operation, but for the values. */
  forgetOperation(): void {
    this.operation?.forget();
    this.operation = undefined;
    connectionOperationStates.delete(this.taskId);
  }

  track(what: keyof typeof EVENTS): void {
    const { id: providerId, name } = this.purpose.provider;
    const [creation, update] = EVENTS[what];
    trackUsage(this.isUpdate ? update : creation, { providerId, name });
  }
}

async function readStored(id: string, connection?: ProviderConnectionInfo): Promise<unknown> {
  try {
    return await window.getConfigurationValue(id, connection);
  } catch (error: unknown) {
    console.error(`Error getting the value of ${id} for ${connection?.name ?? 'new connections'}`, error);
    return undefined;
  }
}

function getValues(settings: readonly FormSetting[]): ConnectionParameters {
  const fields = settings.filter(({ record }) => record.type !== 'markdown');
  return Object.fromEntries(fields.map(({ id, sent }) => [id, sent]));
}

async function readHostFigures(): Promise<HostFigures> {
  const read = async (figure: Promise<number>): Promise<number | undefined> => {
    try {
      return await figure;
    } catch (error: unknown) {
      console.warn('Unable to find out what the machine has', error);
      return undefined;
    }
  };
  const [memory, cpus, freeDisk] = await Promise.all([
    read(window.getOsMemory()),
    read(window.getOsCpu()),
    read(window.getOsFreeDiskSize()),
  ]);
  return { memory, cpus, freeDisk };
}
