import { openBridge } from '@velkor-desktop/shell/bridge/openBridge';
import { DockerExtensionBridge } from './DockerExtensionBridge.ts';
import { muiThemes } from './muiThemes.ts';

const host = openBridge();
// Read now: the page's own scripts can change its address.
const bridge = new DockerExtensionBridge(host, new URLSearchParams(location.search));
host.publish({
  ddClient: bridge.initializeDesktopClientAPI(),
  __ddMuiV5Themes: muiThemes,
  __ddMuiV6Themes: muiThemes,
});
