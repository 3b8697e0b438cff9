import { commands, type ExtensionContext, env, navigation, provider } from '@velkor-desktop/api';
import { ManagedTool } from './ManagedTool.ts';
import { SystemWideState } from './SystemWideState.ts';
import type { ToolDescription } from './ToolDescription.ts';
import { ToolDownload } from './ToolDownload.ts';
import { ToolFinder } from './ToolFinder.ts';
import { ToolOnboarding } from './ToolOnboarding.ts';

/**
 * Lets the user set up a tool, and look after it on the page of command-line tools. Neither the tool nor the network is waited
 * for: the application shows its first lists only once the extensions have started.
 */
export function activateTool(extensionContext: ExtensionContext, tool: ToolDescription): void {
  commands.registerCommand(`${tool.key}.install`, () => navigation.navigateToCliTools());

  const download = new ToolDownload(tool, extensionContext.storagePath);
  const finder = new ToolFinder(tool, download);
  const systemWide = new SystemWideState(tool, finder);
  systemWide.restore();

  // Has no connections: it shows the version and offers updates among the resources.
  const toolProvider = provider.createProvider({
    id: tool.displayName,
    name: tool.displayName,
    status: 'unknown',
    images: { icon: './icon.png' },
    emptyConnectionMarkdownDescription: tool.description,
  });
  const managedTool = new ManagedTool(tool, download, finder, toolProvider, () => systemWide.refresh());
  const telemetry = env.createTelemetryLogger();
  const onboarding = new ToolOnboarding(tool, download, finder, systemWide, managedTool, telemetry);
  onboarding.registerCommands();
  extensionContext.subscriptions.push(
    systemWide.handleConfigurationChanges(() => onboarding.installDownloaded()),
  );

  const findTool = async (): Promise<void> => managedTool.registerCLITool(await systemWide.refresh());
  findTool().catch((error: unknown) => console.error('Error activating extension', error));
}
