/*
 * Ties the page's requests to Node's system functions, the shell, the product's data and a few
 * helpers. The requests are registered in four groups: system, application, window and hash. Most
 * handlers read their value when they are asked, so nothing is cached here.
 */
import { statfs } from 'node:fs/promises';
import { cpus, hostname, totalmem } from 'node:os';
import { relative } from 'node:path';
import { application } from '@velkor-desktop/core-api/bridge/application';
import { hash } from '@velkor-desktop/core-api/bridge/hash';
import { system } from '@velkor-desktop/core-api/bridge/system';
import { window } from '@velkor-desktop/core-api/bridge/window';
import type { Shell } from '@velkor-desktop/shell/Shell';
import { hashString } from '../crypto/hashString.ts';
import type { Host } from '../host/Host.ts';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { ExternalLinks } from '../links/ExternalLinks.ts';
import { getFreePort, getFreePortRange, isFreePort } from '../ports/freePorts.ts';
import type { ProductConfiguration } from '../product/ProductConfiguration.ts';
import { findMainWindow } from '../window/findMainWindow.ts';

interface SystemServices {
  shell: Shell;
  host: Host;
  product: ProductConfiguration;
  links: ExternalLinks;
}

/** Answers what the page asks about the machine, the application and its window. */
export function handleSystemRequests(
  requests: PageRequests,
  { shell, host, product, links }: SystemServices,
): void {
  requests.answer(system, {
    getOsPlatform: () => host.platform,
    getOsArch: () => host.architecture,
    getOsHostname: () => hostname(),
    getOsFreeDiskSize: async () => {
      // Measures the volume that holds the home folder. bavail counts the blocks that an ordinary
      // user may still fill, so 1000 blocks of 4096 bytes give 4,096,000 bytes.
      const { bavail, bsize } = await statfs(host.homeFolder);
      return bavail * bsize;
    },
    // The installed memory in bytes, not what is free.
    getOsMemory: () => totalmem(),
    // Counts logical cores, so a processor with several threads per core gives more than its
    // physical cores.
    getOsCpu: () => cpus().length,
    getFreePort,
    getFreePortRange,
    isFreePort,
    // Leads from the first path to the second: from /a/b to /a/c gives ../c on a POSIX system.
    pathRelative: (from: string, to: string) => relative(from, to),
    clipboardWriteText: (text: string) => shell.clipboard.writeText(text),
    openExternal: (url: string) => links.openExternal(url),
  });
  requests.answerSome(application, {
    getVelkorDesktopVersion: () => shell.app.getVersion(),
    getTitleBarText: () => product.name,
    getAppRepository: () => product.repository,
    getUrlProtocol: () => product.urlProtocol,
    getKubernetesRoutesGroup: () => product.kubernetes.routesGroup,
    getExtensionDevelopmentDocsLink: () => product.extensions.developmentDocumentation,
  });
  requests.answer(window, {
    // The window is looked up for each request, because there may be none or another one by then.
    // Without a window, nothing happens.
    windowMinimize: () => findMainWindow(shell)?.minimize(),
    windowMaximize: () => {
      const current = findMainWindow(shell);
      // Works as a toggle: a maximized window goes back to its former size.
      if (current?.isMaximized()) current.unmaximize();
      else current?.maximize();
    },
    windowClose: () => findMainWindow(shell)?.close(),
    // Where the shell doesn't say, the window counts as unframed.
    isWindowFramed: () => shell.windows.areFramed ?? false,
  });
  // hashString takes the text first, the request the algorithm first, so the arguments change
  // places.
  requests.answer(hash, { createHash: (algorithm: string, text: string) => hashString(text, algorithm) });
}
