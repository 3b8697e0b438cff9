/*
 * Checks which typed addresses reach the IPAM options: the first row has a range and a gateway but
 * no subnet, and so must give no IPAM at all.
 */
import { expect, test } from 'vitest';
import { buildNetworkOptions, newNetworkFields } from './buildNetworkOptions.ts';

test.each([
  [{ ipRange: '10.89.0.0/25', gateway: '10.89.0.1' }, undefined],
  [
    { subnet: '10.89.0.0/24', gateway: '10.89.0.1' },
    { Driver: 'default', Config: [{ Subnet: '10.89.0.0/24', Gateway: '10.89.0.1' }] },
  ],
  [
    { subnet: 'fd00::/64', ipRange: 'fd00::/80' },
    { Driver: 'default', Config: [{ Subnet: 'fd00::/64', IPRange: 'fd00::/80' }] },
  ],
])('addresses count only within a subnet: %j', (fields, IPAM) => {
  // Each row overlays the defaults of an empty form.
  expect(buildNetworkOptions({ ...newNetworkFields(), name: 'web', ...fields })).toEqual({
    ...{ Name: 'web', Driver: 'bridge', EnableIPv6: false, Internal: false },
    ...(IPAM && { IPAM }),
  });
});
