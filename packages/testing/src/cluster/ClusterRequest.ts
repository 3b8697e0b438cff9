/** A request as the cluster got it. */
export interface ClusterRequest {
  method: string;
  path: string;
  query: URLSearchParams;
  contentType: string;
  /** Undefined when it had none. */
  body: unknown;
}
