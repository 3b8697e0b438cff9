import type { ForwardConfig } from '@velkor-desktop/core-api/port-forward';

/** Where a forwarded port is reached on this machine. */
export const forwardedAddress = ({ forward }: ForwardConfig): string =>
  `http://localhost:${forward.localPort}`;
