/** What pages hear beside `PageEvents`: the bridge makes these events from messages of the main window. */
export interface BridgeEvents {
  'context-menu:visible': [visible: boolean];
  /** The name of a Docker Desktop extension. */
  'dev-tools:open-extension': [name: string];
  'dev-tools:open-webview': [id: string];
  /** The user followed a link that installs an extension. */
  'install-extension:from-id': [extensionId: string];
}
