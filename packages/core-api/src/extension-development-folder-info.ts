/** A folder in which the user is developing an extension. */
export interface ExtensionDevelopmentFolderInfo {
  path: string;
}
