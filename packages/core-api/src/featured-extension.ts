export interface FeaturedExtension {
  id: string;
  displayName: string;
  description: string;
  icon: string;
  categories: readonly string[];
  installed: boolean;
  /** Installed and shipped with the application. */
  builtin: boolean;
  fetchable: boolean;
  /** The image to install it from, where it is fetchable and not installed. */
  fetchLink?: string;
  fetchVersion?: string;
}
