import { fromStore } from 'svelte/store';
import { providerInfos } from '../stores/providerInfos.ts';
import { environmentOptions } from './environmentOptions.ts';

const providers = fromStore(providerInfos);

/** What questions and messages call an object: with its engine, if others run that may have one of the same name. */
export function nameWithEngine(name: string, engineId: string): string {
  const engines = environmentOptions(providers.current);
  const engine = engines.find(({ value }) => value === engineId);
  return engine && engines.length > 1 ? `${name} on ${engine.label}` : name;
}
