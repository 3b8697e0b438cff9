import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import type { ContextValues } from '@velkor-desktop/core-api/context-values';
import type { ExtensionInfo } from '@velkor-desktop/core-api/extension-info';
import type { IconSource } from '@velkor-desktop/core-api/icon-source';
import { scopeIncludes } from '../../configuration/scopeIncludes.ts';
import { evaluateWhen } from '../../context/evaluateWhen.ts';

interface Choice {
  label: string;
  value: string;
  selected: boolean;
}

export interface DockerCompatSetting {
  id: string;
  displayName: string;
  markdownDescription: string;
  /** What there is to choose; empty where nothing is. */
  enumItems: Choice[];
  /** By the administrator. */
  locked: boolean;
}

export interface DockerCompatGroup {
  /** The extension's id. */
  name: string;
  icon?: IconSource;
  properties: DockerCompatSetting[];
}

/** The settings that running extensions contribute for those who work with Docker's own tools. */
export function listDockerCompatGroups(
  records: readonly IConfigurationPropertyRecordedSchema[],
  extensions: readonly ExtensionInfo[],
  context: ContextValues,
): DockerCompatGroup[] {
  const started = new Set(extensions.filter(({ state }) => state === 'started').map(({ id }) => id));
  const offered = records.flatMap(({ id, group, markdownDescription, scope, when, extension, ...record }) => {
    const isShown =
      scopeIncludes('DockerCompatibility', scope) &&
      evaluateWhen(when, context) &&
      extension &&
      started.has(extension.id);
    if (!isShown || !id || !group || !markdownDescription) return [];
    // What there is to choose, and what is chosen, the extension says in the context.
    const enumItems: unknown = record.enum ? context.getValue(`${group}.DockerCompatibility.${id}`) : [];
    if (!Array.isArray(enumItems) || !enumItems.every(isChoice)) return [];
    const { locked = false } = record;
    return [{ group, id, displayName: nameOf(id), markdownDescription, enumItems, locked }];
  });
  return [...Map.groupBy(offered, ({ group }) => group)].map(([name, properties]) => ({
    name,
    icon: extensions.find(({ id }) => id === name)?.icon,
    properties,
  }));
}

function isChoice(value: unknown): value is Choice {
  return (
    typeof value === 'object' && value !== null && 'label' in value && 'value' in value && 'selected' in value
  );
}

/** `docker.cli.context` is called "Docker Cli: Context". */
function nameOf(id: string): string {
  const words = id.split('.').map(word => word.charAt(0).toUpperCase() + word.slice(1));
  return [words.slice(0, -1).join(' '), words.at(-1)].join(': ');
}
