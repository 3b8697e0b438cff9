import type { FeaturedExtension } from './featured-extension.ts';

/** Recommends an extension that isn't installed. */
export interface ExtensionBanner {
  extensionId: string;
  /** A date text; the banner isn't shown before. */
  publishDate?: string;
  title: string;
  description: string;
  /** A when-clause. */
  when?: string;
  icon: string;
  thumbnail: string;
  /** Colours, or pictures for light and dark themes. */
  background?: { gradient?: { start: string; end: string }; light?: string; dark?: string };
  featured: FeaturedExtension;
}

/** A registry for whose images an extension helps. */
export interface RecommendedRegistry {
  /** The registry's host name. */
  id: string;
  name: string;
  /** Texts of pull errors on which the extension is suggested. */
  errors: readonly string[];
  extensionId: string;
  isInstalled: boolean;
  extensionDetails: Pick<
    FeaturedExtension,
    'id' | 'displayName' | 'fetchable' | 'fetchLink' | 'fetchVersion'
  >;
}
