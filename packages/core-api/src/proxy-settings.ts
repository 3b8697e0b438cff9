/** Addresses of the proxies for outgoing requests. */
export interface ProxySettings {
  httpProxy?: string;
  httpsProxy?: string;
  /** The hosts that are reached without a proxy. */
  noProxy?: string;
}
