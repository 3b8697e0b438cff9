import { type ExtensionContext, env } from '@velkor-desktop/api';
import { RegistrySetup } from './credentials/RegistrySetup.ts';
import { ExtensionBindings } from './inject/ExtensionBindings.ts';

let bindings: ExtensionBindings | undefined;

export async function activate(extensionContext: ExtensionContext): Promise<void> {
  bindings = new ExtensionBindings(extensionContext, env.createTelemetryLogger());
  const { velkorConfiguration } = await bindings.init();
  await velkorConfiguration.init();
  await new RegistrySetup(velkorConfiguration.registryConfiguration).setup(extensionContext);
}

export function deactivate(): void {
  bindings?.dispose();
  bindings = undefined;
}
