import type { Rectangle } from '../Window.ts';

export interface BrowserArgumentOptions {
  /** Of the application's site, at a port that never answers. */
  address: string;
  bounds: Rectangle | undefined;
  isDark: boolean;
  /** Without one the window is drawn off-screen. */
  hasDisplay: boolean;
  isRoot: boolean;
  switches: ReadonlyMap<string, string | undefined>;
}

const NOWHERE = 'http://127.0.0.1:9';

const DISABLED_FEATURES = [
  // Tells the browser's maker of every form that is shown.
  'AutofillServerCommunication',
  'HttpsUpgrades',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'SpareRendererForSitePerProcess',
  'Translate',
];

export function browserArguments(options: BrowserArgumentOptions): string[] {
  const { address, bounds, isDark, hasDisplay, isRoot, switches } = options;
  return [
    // A plain window, without tabs and address bar. As it asks for the application's own site, the process for its page
    // starts with it; the page itself can only come once the main process serves it, so the request is kept waiting.
    `--app=${address}`,
    // A window that belongs to no browser shows no addresses of links.
    '--force-app-mode',
    ...(isDark ? ['--force-dark-mode'] : []),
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
    // Its maker's services, which it asks in spite of all that. Of the simpler `--gaia-url` it would warn the user.
    `--gaia-config-contents={"urls":{"gaia_url":{"url":"${NOWHERE}"}}}`,
    `--component-updater=url-source=${NOWHERE}`,
    '--metrics-recording-only',
    '--no-pings',
    '--password-store=basic',
    '--use-mock-keychain',
    // One process less. It would only fetch what embedded views show.
    '--enable-features=NetworkServiceInProcess2',
    `--disable-features=${DISABLED_FEATURES.join()}`,
    // A window behind others goes on working.
    '--disable-background-timer-throttling',
    '--disable-backgrounding-occluded-windows',
    '--disable-renderer-backgrounding',
    ...(hasDisplay ? [] : ['--headless=new', '--screen-info={1920x1080}']),
    // The browser refuses to run as root with its sandbox, and then warns of its absence. This silences all such warnings: try
    // a new switch as another user, who may be warned of it.
    ...(isRoot ? ['--no-sandbox', '--test-type'] : []),
    ...Array.from(switches, ([name, value]) => (value === undefined ? `--${name}` : `--${name}=${value}`)),
    // Last, as the browser takes the last of several.
    ...(bounds
      ? [`--window-position=${bounds.x},${bounds.y}`, `--window-size=${bounds.width},${bounds.height}`]
      : []),
  ];
}
