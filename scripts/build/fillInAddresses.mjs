import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from '../setup.mjs';

/** By placeholder, the publisher's own addresses. */
export const addressesFile = join(root, 'packages', 'main', 'src', 'product', 'addresses.json');

/** Puts the publisher's addresses in place of their placeholders. Those that nobody has entered stay. */
export function fillInAddresses(text, addresses = JSON.parse(readFileSync(addressesFile, 'utf-8'))) {
  return Object.entries(addresses).reduce(
    // A path follows most placeholders, and browsers show addresses with a slash at the end.
    (filled, [placeholder, address]) =>
      address ? filled.replaceAll(placeholder, address.replace(/\/$/, '')) : filled,
    text,
  );
}
