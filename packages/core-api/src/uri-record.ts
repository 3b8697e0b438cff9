/** A `Uri` as it crosses the bridge. */
export interface UriRecord {
  _scheme: string;
  _authority: string;
  _path: string;
  _query: string;
  _fragment: string;
}
