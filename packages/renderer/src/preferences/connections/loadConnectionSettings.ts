import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import { scopeIncludes } from '../../configuration/scopeIncludes.ts';
import { usageFormats } from './connectionResourceUsage.ts';
import { connectionScopes } from './connectionScopes.ts';

/** A setting with its value for one connection. */
export type ConnectionSetting = IConfigurationPropertyRecordedSchema & { value: unknown };

/** Reads the settings that have a value for this connection, in the order of their ids, unless the returned function is called. */
export function loadConnectionSettings(
  properties: readonly IConfigurationPropertyRecordedSchema[],
  connection: ProviderConnectionInfo,
  callback: (settings: ConnectionSetting[]) => void,
): () => void {
  let isCurrent = true;
  readConnectionSettings(properties, connection).then(
    settings => {
      if (isCurrent) callback(settings);
    },
    (error: unknown) => console.error(`Error collecting providers: no settings of ${connection.name}`, error),
  );
  return () => {
    isCurrent = false;
  };
}

async function readConnectionSettings(
  properties: readonly IConfigurationPropertyRecordedSchema[],
  connection: ProviderConnectionInfo,
): Promise<ConnectionSetting[]> {
  const records = properties
    .filter(({ scope }) => scopeIncludes(connectionScopes[connection.connectionType], scope))
    .sort((a, b) => (a.id ?? '').localeCompare(b.id ?? ''));
  const settings = await Promise.all(
    records.map(async record => ({
      ...record,
      value: await window.getConfigurationValue(record.id ?? '', connection),
    })),
  );
  return settings.filter(({ value }) => value !== undefined);
}

/** Those that no gauge shows, as far as users are to see them. */
export function listOtherSettings(settings: readonly ConnectionSetting[]): ConnectionSetting[] {
  return settings.filter(({ hidden, format = '' }) => !hidden && !usageFormats.includes(format));
}
