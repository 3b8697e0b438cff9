/** An extension's page in the main window. */
export interface WebviewInfo {
  id: string;
  viewType: string;
  /** The extension's folder. */
  sourcePath: string;
  html: string;
  /** The path of a picture. */
  icon?: string;
  name: string;
  /** Starts the host name under which the page gets the extension's files. */
  uuid: string;
  /** What the page last saved. */
  state: unknown;
}
