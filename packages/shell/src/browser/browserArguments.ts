import { pathToFileURL } from 'node:url';

export interface BrowserArgumentOptions {
  /** The file of the window's first page. */
  emptyPage: string;
  /** Without one the window is drawn off-screen. */
  hasDisplay: boolean;
  isRoot: boolean;
  switches: ReadonlyMap<string, string | undefined>;
}

export function browserArguments(options: BrowserArgumentOptions): string[] {
  const { emptyPage, hasDisplay, isRoot, switches } = options;
  return [
    // A plain window, without tabs and address bar.
    `--app=${pathToFileURL(emptyPage)}`,
    '--remote-debugging-pipe',
    '--enable-unsafe-extension-debugging',
    '--site-per-process',
    '--deny-permission-prompts',
    // Quiet: nothing is asked, offered, reported or fetched.
    '--no-first-run',
    '--no-default-browser-check',
    '--hide-crash-restore-bubble',
    '--disable-background-networking',
    '--disable-breakpad',
    '--disable-component-update',
    '--disable-default-apps',
    '--disable-domain-reliability',
    '--disable-search-engine-choice-screen',
    '--disable-sync',
    '--metrics-recording-only',
    '--no-pings',
    '--password-store=basic',
    '--use-mock-keychain',
    `--disable-features=${['HttpsUpgrades', 'MediaRouter', 'OptimizationHints', 'Translate'].join()}`,
    // A window behind others goes on working.
    '--disable-background-timer-throttling',
    '--disable-backgrounding-occluded-windows',
    '--disable-renderer-backgrounding',
    ...(hasDisplay ? [] : ['--headless=new']),
    // The browser refuses to run as root with its sandbox, and then warns of its absence.
    ...(isRoot ? ['--no-sandbox', '--test-type'] : []),
    ...Array.from(switches, ([name, value]) => (value === undefined ? `--${name}` : `--${name}=${value}`)),
  ];
}
