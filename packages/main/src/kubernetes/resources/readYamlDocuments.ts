/** File modes, as people write them: `defaultMode: 0644`. */
const octal = {
  tag: 'tag:yaml.org,2002:int',
  default: true,
  test: /^0[0-7]{3}$/,
  resolve: (text: string) => Number.parseInt(text, 8),
} as const;

/** The documents of a YAML text, without the empty ones. Fails with the place of the first mistake. */
export async function loadManifestsFromYAML(text: string): Promise<unknown[]> {
  const { parseAllDocuments } = await import('yaml');
  const documents = parseAllDocuments(text, { customTags: tags => [octal, ...tags], merge: true });
  return [...documents].flatMap(document => {
    const [error] = document.errors;
    if (error) throw error;
    return document.toJS() || [];
  });
}
