/*
 * Tests the catalog and the two services that build on it against a real local HTTP server, with
 * the clock, the installed extensions and the product's lists under the test's control.
 * openCatalog wires everything anew for each test. A test changes the returned site, clock or
 * installed list in place, and the services see that at their next call. Counting the requests
 * shows when the cache was used.
 */
import { createServer } from 'node:http';
import { listen } from '@velkor-desktop/testing/listen';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { expect, onTestFinished, test, vi } from 'vitest';
import { product } from '../../product/product.ts';
import { createTestConfigurationRegistry } from '../../testing/createTestConfigurationRegistry.ts';
import { ExtensionsCatalog } from './ExtensionsCatalog.ts';
import { FeaturedExtensions } from './FeaturedExtensions.ts';
import { RecommendationsRegistry } from './RecommendationsRegistry.ts';

const HOUR = 3_600_000;

/**
 * A version that any application can run, unless the fields say otherwise; they come last and so
 * win.
 */
const version = (number: string, fields = {}) => ({
  version: number,
  ociUri: `registry.example.com/x:${number}`,
  files: [],
  lastUpdated: '2030-01-01',
  ...fields,
});

/**
 * The catalog's form of an extension. Its id is made of publisher and name, so 'one' is found as
 * 'acme.one'.
 */
const entry = (extensionName: string, versions: unknown[]) => ({
  publisher: { publisherName: 'acme', displayName: 'Acme' },
  extensionName,
  displayName: extensionName,
  shortDescription: '',
  versions,
});

const featured = ['one', 'two', 'three', 'four'].map(name => ({
  extensionId: `acme.${name}`,
  displayName: name,
  shortDescription: `About ${name}`,
  categories: [],
  icon: '',
}));

interface Site {
  status: number;
  document: unknown;
  /**
   * Counts the requests for the catalog, not those for the readme.
   */
  requests: number;
}

/** A catalog on a server that answers with what the test sets, and the services that stand on it. */
async function openCatalog() {
  const site: Site = { status: 200, document: {}, requests: 0 };
  // Until the certificates are initialised the server drops the connection, so a catalog that
  // fetched before that would fail these tests.
  let isTrusted = false;
  const certificates = {
    init: async () => {
      isTrusted = true;
    },
  };
  const server = createServer(({ url }, response) => {
    if (!isTrusted) return response.destroy();
    if (url === '/readme') return response.end('# One');
    site.requests++;
    response.writeHead(site.status).end(JSON.stringify(site.document));
  });
  const url = `http://127.0.0.1:${await listen(server)}`;

  // Built from local parts, so that getHours gives 14 in any time zone.
  const clock = { now: new Date(2030, 0, 1, 14) };
  const host = { now: () => clock.now };
  // The loader returns this very array, so a push after the services were made is seen.
  const installed: { id: string; removable: boolean }[] = [];
  const loader = { listExtensions: async () => installed };
  const banner = { title: '', description: '', icon: '', thumbnail: '' };
  // Stands in for the product in all three services. Beside the four plain banners there is one
  // dated a month after the clock and one whose extension isn't featured; neither may appear. Of
  // the two registries, 'missing' has no extension in the catalog.
  const parts = {
    catalog: { default: url },
    extensions: {
      ...product.extensions,
      featured,
      recommended: {
        banners: [
          ...featured.map(({ extensionId }) => ({ ...banner, extensionId })),
          { ...banner, extensionId: 'acme.one', publishDate: '2030-02-01' },
          { ...banner, extensionId: 'acme.unknown' },
        ],
        registries: ['one', 'missing'].map(name => ({
          id: `${name}.example.com`,
          name,
          extensionId: `acme.${name}`,
          errors: [],
        })),
      },
    },
  };
  const configuration = await createTestConfigurationRegistry();
  const apiSender = new RecordingApiSender();
  // A prerelease on purpose: '^1.4.0' below matches only because the catalog coerces it to 1.4.0.
  const apiVersion = { getApiVersion: () => '1.4.0-next' };
  const catalog = new ExtensionsCatalog(configuration, apiSender, apiVersion, parts, host, certificates);
  const featuredExtensions = new FeaturedExtensions(loader, catalog, parts);
  const recommendations = new RecommendationsRegistry(
    configuration,
    featuredExtensions,
    loader,
    catalog,
    parts,
    host,
  );
  catalog.init();
  recommendations.init();
  return {
    site,
    url,
    clock,
    installed,
    configuration,
    apiSender,
    catalog,
    featuredExtensions,
    recommendations,
  };
}

test('offers the versions that this application can run, and leaves out what it does not understand', async () => {
  const { site, url, catalog, apiSender } = await openCatalog();
  const files = [{ assetType: 'ReadMe', data: `${url}/readme` }];
  // The first entry lacks nearly all fields and must be skipped without harm to the rest. Of
  // 'one', 3.0.0 asks for a newer API and goes, while the preview stays listed. 'two' has null in
  // optional fields, which must be accepted.
  site.document = {
    extensions: [
      { displayName: 'no more than a name' },
      entry('one', [
        version('4.0.0', { preview: true }),
        version('3.0.0', { velkorDesktopVersion: '>=2' }),
        version('2.0.0', { velkorDesktopVersion: '^1.4.0', files }),
      ]),
      {
        ...entry('two', [version('1.0.0', { preview: true, velkorDesktopVersion: null, files: null })]),
        categories: null,
        keywords: null,
        unlisted: null,
      },
    ],
  };
  const log = vi.spyOn(console, 'warn').mockReturnValue();
  onTestFinished(() => log.mockRestore());
  // Two reads at once, which have to share the request counted below.
  const [extensions] = await Promise.all([catalog.getExtensions(), catalog.getFetchableExtensions()]);
  expect(extensions.map(({ id, versions }) => [id, versions.map(each => each.version)])).toEqual([
    ['acme.one', ['4.0.0', '2.0.0']],
    ['acme.two', ['1.0.0']],
  ]);
  // Here 'two' is missing, as its one version is a preview, and 'one' comes with 2.0.0, not with
  // the preview 4.0.0.
  expect(await catalog.getFetchableExtensions()).toEqual([
    { extensionId: 'acme.one', link: 'registry.example.com/x:2.0.0', version: '2.0.0' },
  ]);
  // One request for three reads: two shared it and the third used the cache.
  expect(site.requests).toBe(1);
  expect(apiSender.dataOf('refresh-catalog')).toHaveLength(1);

  expect(await catalog.fetchReadme('acme.one')).toBe('# One');
  await expect(catalog.fetchReadme('acme.two')).rejects.toThrow('Extension acme.two has no README');
  await expect(catalog.fetchReadme('acme.none')).rejects.toThrow('No extension with id acme.none found');
});

test('a catalog that fails is asked again at each read, or after hours where there is an older one', async () => {
  const { site, clock, catalog } = await openCatalog();
  const log = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => log.mockRestore());
  site.status = 503;
  expect(await catalog.getExtensions()).toEqual([]);
  expect(log).toHaveBeenCalledWith(expect.stringContaining('HTTP 503: Service Unavailable'));
  // A direct refresh reports the failure that the read above merely logged.
  await expect(catalog.refreshCatalog()).rejects.toThrow(
    'Unable to fetch the available extensions: HTTP 503',
  );

  // The clock hasn't moved, so this shows that a failure without an older list isn't cached. The
  // entry has no versions and is listed all the same.
  Object.assign(site, { status: 200, document: { extensions: [entry('one', [])] } });
  expect(await catalog.getExtensions()).toHaveLength(1);
  site.status = 503;
  // Five hours exceed the cache's four, so the next read asks, fails, and keeps the one extension.
  clock.now = new Date(clock.now.getTime() + 5 * HOUR);
  expect(await catalog.getExtensions()).toHaveLength(1);
  const { requests } = site;
  // The failed attempt has restarted the four hours, so this read sends nothing.
  expect(await catalog.getExtensions()).toHaveLength(1);
  expect(site.requests).toBe(requests);
  // The clock was wrong until now.
  clock.now = new Date(2029, 0, 1);
  // The last attempt now lies in the future. The age is negative, and the catalog is asked once
  // more instead of waiting a year.
  await catalog.getExtensions();
  expect(site.requests).toBe(requests + 1);
});

test('recommends one extension that is not installed, another one every hour, and none once refused', async () => {
  const { clock, installed, configuration, recommendations } = await openCatalog();
  const shown = async () =>
    (await recommendations.getExtensionBanners()).map(({ extensionId }) => extensionId);
  // Leaves the banners of 'one', 'three' and 'four'. At 14 o'clock the rotation starts at index 2,
  // which is 'four'; at 15 it starts at 0, which is 'one'.
  installed.push({ id: 'acme.two', removable: true });
  expect(await shown()).toEqual(['acme.four']);
  clock.now = new Date(2030, 0, 1, 15);
  expect(await shown()).toEqual(['acme.one']);
  expect(await recommendations.getExtensionBanners(-1)).toHaveLength(3);
  await configuration.updateConfigurationValue('extensions.ignoreRecommendations', true);
  expect(await shown()).toEqual([]);
  // The general setting silences the registries as well, although 'one' has one in the product's
  // list.
  expect(await recommendations.getRegistries()).toEqual([]);
});

test('says of featured extensions and of registries whether there is something to install', async () => {
  const { site, installed, featuredExtensions, recommendations } = await openCatalog();
  site.document = { extensions: [entry('one', [version('1.0.0')]), entry('two', [version('1.0.0')])] };
  // Not removable, which is what makes an installed extension count as built in.
  installed.push({ id: 'acme.two', removable: false });
  // Needed before the next call, which reads the catalog's last state without fetching it.
  await featuredExtensions.init();
  const extensions = await featuredExtensions.getFeaturedExtensions();
  // The place is certain only for the installed one, which is sorted last. The others come in
  // random order, so they are looked up by content.
  expect(extensions.at(-1)).toMatchObject({
    id: 'acme.two',
    installed: true,
    builtin: true,
    fetchable: true,
  });
  const source = { fetchable: true, fetchLink: 'registry.example.com/x:1.0.0', fetchVersion: '1.0.0' };
  expect(extensions).toContainEqual(expect.objectContaining({ id: 'acme.one', installed: false, ...source }));
  // Neither installed nor in the catalog, so there is nothing to install it from.
  expect(extensions).toContainEqual(expect.objectContaining({ id: 'acme.three', fetchable: false }));
  // The array must match in length too, which proves that the 'missing' registry was left out.
  expect(await recommendations.getRegistries()).toMatchObject([
    { id: 'one.example.com', isInstalled: false, extensionDetails: { id: 'acme.one', ...source } },
  ]);
});
