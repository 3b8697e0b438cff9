/** The kinds of views that the page embeds; each has a bridge script of its own. */
export type EmbeddedViewKind = 'webview' | 'docker-extension';

/** What each kind may request, where it matters with which first argument. The main window's page may request everything. */
const ALLOWED: Record<EmbeddedViewKind, Record<string, { firstArgument?: string }>> = {
  webview: {
    'webviewRegistry:listWebviews': {},
    'webviewRegistry:post-message': {},
    'webviewRegistry:update-state': {},
    'configuration-registry:getConfigurationValue': { firstArgument: 'preferences.appearance' },
    'colorRegistry:listColors': {},
    'colorRegistry:getThemeInfo': {},
  },
  'docker-extension': {
    'docker-plugin-adapter:exec': {},
    'docker-plugin-adapter:execWithOptions': {},
    'docker-plugin-adapter:execAbort': {},
    'docker-desktop-adapter:desktopUIToast': {},
    'docker-desktop-adapter:desktopUIshowOpenDialog': {},
    'docker-desktop-adapter:extensionVMServiceRequest': {},
    'container-provider-registry:listImages': {},
    'container-provider-registry:listSimpleContainers': {},
    'shell:openExternal': {},
  },
};

export function mayEmbeddedViewRequest(kind: EmbeddedViewKind, channel: string, args: unknown[]): boolean {
  const rule = Object.hasOwn(ALLOWED[kind], channel) ? ALLOWED[kind][channel] : undefined;
  return rule !== undefined && (rule.firstArgument === undefined || rule.firstArgument === args[0]);
}
