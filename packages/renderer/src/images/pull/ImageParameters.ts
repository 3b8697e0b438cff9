/** What the routes to an image's pages are made of. */
export interface ImageParameters {
  id: string;
  engineId: string;
  /** The image's name with its tag; `<none>` for an image without a name. */
  tag: string;
}
