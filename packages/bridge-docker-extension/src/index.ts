import { openBridge } from '@velkor-desktop/shell/bridge/openBridge';
import { DockerExtensionBridge } from './DockerExtensionBridge.ts';

const host = openBridge();
// Read now: the page's own scripts can change its address.
const bridge = new DockerExtensionBridge(host, new URLSearchParams(location.search));
host.publish({ ddClient: bridge.initializeDesktopClientAPI() });
