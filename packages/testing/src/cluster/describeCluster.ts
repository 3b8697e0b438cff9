/*
 * Answers discovery requests by deriving each document from the list of resource kinds, apart from
 * the fixed version data. The distinct API versions come first; groups, resource lists and OpenAPI
 * paths are then computed from them on each call, with no state kept. `pathOf` is what ties a
 * version to its URL, both when links are written and when a requested path is matched.
 */
import { apiVersionOf, type ResourceKind } from './ResourceKind.ts';

const verbs = ['create', 'delete', 'deletecollection', 'get', 'list', 'patch', 'update', 'watch'];

/** What a cluster tells of itself: its version, its API groups and what these hold. Nothing for other paths. */
export function describeCluster(path: string, kinds: readonly ResourceKind[]): unknown {
  // Many kinds share a version, hence the set. The authorization version is added by hand, so it
  // is announced even though no kind brings it in.
  const versions = [...new Set(kinds.map(apiVersionOf))].concat('authorization.k8s.io/v1');
  // The core version "v1" has no slash and belongs to no named group; it is reached through `/api`
  // instead.
  const groups = versions.filter(version => version.includes('/')).map(describeGroup);
  if (path === '/version') return { major: '1', minor: '32', gitVersion: 'v1.32.4', platform: 'linux/amd64' };
  if (path === '/api') return { kind: 'APIVersions', versions: ['v1'], serverAddressByClientCIDRs: [] };
  if (path === '/apis') return { kind: 'APIGroupList', apiVersion: 'v1', groups };
  if (path === '/openapi/v3') {
    const paths = versions.map(version => [
      pathOf(version),
      { serverRelativeURL: `/openapi/v3/${pathOf(version)}` },
    ]);
    return { paths: Object.fromEntries(paths) };
  }
  // The prefix from `pathOf` keeps versions apart: `/openapi/v3/apis/apps/v1` ends with
  // `/apis/apps/v1` but not with `/api/v1`, so it can't be taken for the core version.
  const version = versions.find(candidate => path.endsWith(`/${pathOf(candidate)}`));
  if (version && path.startsWith('/openapi/v3/')) return describePatches(version, kinds);
  if (version && path === `/${pathOf(version)}`) return describeResources(version, kinds);
  // A path such as `/apis/apps` gives its group; anything else ends here as undefined.
  return groups.find(({ name }) => path === `/apis/${name}`);
}

/**
 * "v1" becomes `api/v1` and "apps/v1" becomes `apis/apps/v1`, without a leading slash, which
 * callers add.
 */
const pathOf = (apiVersion: string): string =>
  apiVersion.includes('/') ? `apis/${apiVersion}` : `api/${apiVersion}`;

function describeGroup(groupVersion: string) {
  const [name, version] = groupVersion.split('/');
  const preferredVersion = { groupVersion, version };
  return { kind: 'APIGroup', apiVersion: 'v1', name, versions: [preferredVersion], preferredVersion };
}

function describeResources(groupVersion: string, kinds: readonly ResourceKind[]) {
  const resources = kinds
    .filter(kind => apiVersionOf(kind) === groupVersion)
    .flatMap(({ kind, plural, shortNames, isClusterWide, subresources = [] }) => {
      const described = { singularName: kind.toLowerCase(), namespaced: !isClusterWide, kind };
      // A kind gives one entry for itself and one for each subresource, named like
      // `deployments/status`, with the same scope and kind but fewer verbs.
      return [
        { name: plural, ...described, verbs, shortNames },
        ...subresources.map(name => ({
          name: `${plural}/${name}`,
          ...described,
          verbs: ['get', 'patch', 'update'],
        })),
      ];
    });
  return { kind: 'APIResourceList', apiVersion: 'v1', groupVersion, resources };
}

/** Only so much of the schema that `kubectl apply` leaves the checks to the cluster. */
function describePatches(groupVersion: string, kinds: readonly ResourceKind[]) {
  const paths = kinds
    .filter(kind => apiVersionOf(kind) === groupVersion)
    .map(({ group, version, kind, plural, isClusterWide }) => {
      const place = isClusterWide ? '' : 'namespaces/{namespace}/';
      // `kubectl` finds the operation by its group, version and kind, and takes the
      // `fieldValidation` parameter as the sign that the server validates.
      const patch = {
        'x-kubernetes-group-version-kind': { group, version, kind },
        parameters: [{ name: 'fieldValidation', in: 'query', schema: { type: 'string' } }],
        responses: {},
      };
      // For a namespaced kind this gives, for example,
      // `/apis/apps/v1/namespaces/{namespace}/deployments/{name}`, where the braces are literal
      // OpenAPI placeholders.
      return [`/${pathOf(groupVersion)}/${place}${plural}/{name}`, { patch }];
    });
  return { openapi: '3.0.0', info: { title: 'Kubernetes', version: 'v1' }, paths: Object.fromEntries(paths) };
}
