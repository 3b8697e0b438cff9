/** The tag stands behind the last colon, unless that belongs to a registry's port. */
export function splitImageName(name: string): { repository: string; tag: string | undefined } {
  const [, repository = name, tag] = /^(.+):([^/]*)$/.exec(name) ?? [];
  return { repository, tag };
}
