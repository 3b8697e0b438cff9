import type { NetworkCreateOptions } from '@velkor-desktop/core-api/network-info';

/** What the user sets in the form, as typed. */
export interface NetworkFields {
  name: string;
  driver: string;
  subnet: string;
  ipRange: string;
  gateway: string;
  ipv6Enabled: boolean;
  internalEnabled: boolean;
  dnsEnabled: boolean;
  dnsServers: string[];
}

export function newNetworkFields(): NetworkFields {
  return {
    name: '',
    driver: 'bridge',
    subnet: '',
    ipRange: '',
    gateway: '',
    ipv6Enabled: false,
    internalEnabled: false,
    dnsEnabled: true,
    dnsServers: [''],
  };
}

/** These drivers put containers into a network that is there already, and must know which. */
export function needsSubnet({ driver }: NetworkFields): boolean {
  return driver === 'ipvlan' || driver === 'macvlan';
}

/** An address range or a gateway means something only within a subnet. */
export function buildNetworkOptions({
  subnet,
  ipRange,
  gateway,
  ...fields
}: NetworkFields): NetworkCreateOptions {
  const config = {
    Subnet: subnet,
    ...(ipRange && { IPRange: ipRange }),
    ...(gateway && { Gateway: gateway }),
  };
  return {
    Name: fields.name,
    Driver: fields.driver,
    EnableIPv6: fields.ipv6Enabled,
    Internal: fields.internalEnabled,
    ...(subnet && { IPAM: { Driver: 'default', Config: [config] } }),
  };
}
