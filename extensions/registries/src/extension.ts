/*
 * Suggests the default registries. Each suggestion's disposable goes into the subscriptions, so
 * that it ends with the extension.
 */
import { type ExtensionContext, registry } from '@velkor-desktop/api';
import { defaultRegistries } from './defaultRegistries.ts';

export function activate({ subscriptions }: ExtensionContext): void {
  subscriptions.push(...defaultRegistries.map(suggestion => registry.suggestRegistry(suggestion)));
}

export function deactivate(): void {
  console.log('stopping registries extension');
}
