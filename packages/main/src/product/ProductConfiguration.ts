import type { SearchOptionConfig } from '@velkor-desktop/core-api/command-info';
import type { IConfigurationPropertySchema } from '@velkor-desktop/core-api/configuration';
import type { DocumentationInfo } from '@velkor-desktop/core-api/documentation-info';
import type { ExtensionBanner, RecommendedRegistry } from '@velkor-desktop/core-api/extension-recommendation';
import type { GitHubFeedbackLinks } from '@velkor-desktop/core-api/feedback';
import type { LearningGuideConfig } from '@velkor-desktop/core-api/learning-guide-config';
import type { TelemetryMessages } from '@velkor-desktop/core-api/telemetry-messages';

/** The product's identity and content, fixed when it is built: all that differs between builds of the same code. */
export interface ProductConfiguration {
  readonly name: string;
  /** The reverse-domain identifier by which operating systems know the application. */
  readonly appId: string;
  /** Starts the names of the files that the application makes for the user. */
  readonly artifactName: string;
  readonly urlProtocol: string;
  readonly paths: {
    /** Below the user's configuration and data folders. */
    readonly config: string;
    /** Where administrators put settings for every user of a machine. */
    readonly managed: {
      readonly macOS: string;
      readonly windows: string;
      readonly linux: string;
      readonly flatpak: string;
    };
  };
  readonly telemetry: Readonly<TelemetryMessages> & {
    /** For the analytics service. Without one nothing is sent. */
    readonly key: string;
  };
  readonly catalog: { readonly default: string };
  /** The address before the paths of the documentation's pages. */
  readonly website: string;
  /** The address of the source code, below which are the releases. */
  readonly repository: string;
  readonly extensions: {
    /** Fetched from their images when the product is built. */
    readonly remote: readonly RemoteExtensionConfig[];
    readonly developmentDocumentation: string;
    /** Shown before others that could be installed. */
    readonly featured: readonly FeaturedExtensionEntry[];
    readonly recommended: {
      readonly banners: readonly Omit<ExtensionBanner, 'featured'>[];
      readonly registries: readonly Omit<RecommendedRegistry, 'isInstalled' | 'extensionDetails'>[];
    };
  };
  readonly helpMenu: { readonly items: readonly HelpMenuItemConfig[] };
  /** Without an address the updater keeps its own feed. */
  readonly update: { readonly url: string };
  readonly releaseNotes: {
    readonly url: string;
    readonly blog: string;
    readonly title: string;
    readonly image: string;
    readonly summary: string;
  };
  readonly documentation: {
    readonly links: readonly { readonly link: string; readonly category: string }[];
    /** Used when the links can't be read. */
    readonly fallback: readonly DocumentationInfo[];
  };
  readonly commandPalette: { readonly searchOptions: readonly SearchOptionConfig[] };
  readonly GitHubFeedbackLinks: Readonly<GitHubFeedbackLinks>;
  readonly feedbackLinks: Readonly<Record<string, string>>;
  readonly configuration: {
    /** By setting, what replaces the fields of its declaration. */
    readonly override: Readonly<Record<string, IConfigurationPropertySchema>>;
  };
  /** The groups of the API that the Harvik platform adds to a cluster. */
  readonly kubernetes: { readonly routesGroup: string; readonly projectsGroup: string };
  readonly learningCenter: { readonly guides: readonly LearningGuideConfig[] };
}

export interface FeaturedExtensionEntry {
  readonly extensionId: string;
  readonly displayName: string;
  readonly shortDescription: string;
  readonly categories: readonly string[];
  /** A PNG picture as a data URL. */
  readonly icon: string;
}

export interface RemoteExtensionConfig {
  /** The extension's folder in the build. */
  readonly name: string;
  /** The image that holds it. */
  readonly oci: string;
}

/** Runs a command or opens a link; with neither it is a heading. */
export interface HelpMenuItemConfig {
  readonly title: string;
  readonly icon: string;
  readonly tooltip?: string;
  readonly command?: string;
  readonly link?: string;
}

/** Under this symbol the container holds the `ProductConfiguration`. */
export const ProductConfiguration = Symbol.for('ProductConfiguration');
