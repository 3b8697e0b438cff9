/**
 * A path of the Kubernetes API: apiPath`/api/v1/namespaces/${namespace}/pods/${name}`. Each value stays one segment, whatever is
 * in it. An empty one would make the path mean the whole collection.
 */
export function apiPath(strings: TemplateStringsArray, ...segments: string[]): string {
  const encoded = segments.map(segment => {
    if (!segment || segment === '.' || segment === '..') throw new Error(`"${segment}" names nothing.`);
    return encodeURIComponent(segment);
  });
  return String.raw({ raw: strings }, ...encoded);
}
