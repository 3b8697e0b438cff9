/** The kinds of views that the page embeds; each has a bridge script of its own. */
export type EmbeddedViewKind = 'webview' | 'docker-extension';

/** Stands for the id of whose page the view shows. */
const OWNER = Symbol('owner');

/** What each kind may request, where it matters with which first argument. The main window's page may request everything. */
const ALLOWED: Record<EmbeddedViewKind, Record<string, { firstArgument?: string | typeof OWNER }>> = {
  webview: {
    'webviewRegistry:listWebviews': {},
    'webviewRegistry:post-message': { firstArgument: OWNER },
    'webviewRegistry:update-state': { firstArgument: OWNER },
    'configuration-registry:getConfigurationValue': { firstArgument: 'preferences.appearance' },
    'colorRegistry:listColors': {},
    'colorRegistry:getThemeInfo': {},
  },
  'docker-extension': {
    'docker-plugin-adapter:exec': { firstArgument: OWNER },
    'docker-plugin-adapter:execWithOptions': { firstArgument: OWNER },
    'docker-plugin-adapter:execAbort': {},
    'docker-desktop-adapter:desktopUIToast': {},
    'docker-desktop-adapter:desktopUIshowOpenDialog': {},
    'docker-desktop-adapter:extensionVMServiceRequest': { firstArgument: OWNER },
    'container-provider-registry:listImages': {},
    'container-provider-registry:listSimpleContainers': {},
    'shell:openExternal': {},
  },
};

/** Given the id of whose page the view shows. */
export function mayEmbeddedViewRequest(
  kind: EmbeddedViewKind,
  owner: string,
  channel: string,
  args: unknown[],
): boolean {
  const rule = Object.hasOwn(ALLOWED[kind], channel) ? ALLOWED[kind][channel] : undefined;
  if (!rule?.firstArgument) return rule !== undefined;
  return args[0] === (rule.firstArgument === OWNER ? owner : rule.firstArgument);
}
