/** In the sources, the addresses that only the publisher of a build has are below this domain, which can't be anybody's. */
const DOMAIN = 'velkor.example';

/** Whether nothing was entered in the place of an address when the application was built. Nobody may be asked there. */
export function isPlaceholder(address: string): boolean {
  const host = URL.parse(address)?.hostname;
  return host === DOMAIN || host?.endsWith(`.${DOMAIN}`) === true;
}
