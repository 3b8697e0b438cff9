import { IConfigurationNodeSchema } from '@velkor-desktop/core-api/configuration';
import { IconsContributionSchema } from '@velkor-desktop/core-api/icon';
import { MenuSchema } from '@velkor-desktop/core-api/menu';
import { OnboardingSchema } from '@velkor-desktop/core-api/onboarding';
import { RawThemeContributionSchema } from '@velkor-desktop/core-api/theme-contribution';
import { ViewContributionSchema } from '@velkor-desktop/core-api/view';
import { z } from 'zod';

const text = z.string().optional();

const ImageSchema = z.union([z.string(), z.object({ light: z.string(), dark: z.string() })]);

const CommandSchema = z.object({
  command: text,
  title: text,
  category: text,
  description: text,
  icon: ImageSchema.optional(),
  keybinding: text,
  /** A when-clause. */
  enablement: text,
});

const ContributionsSchema = z
  .object({
    configuration: IConfigurationNodeSchema.omit({ id: true }),
    commands: z.array(CommandSchema),
    /** By menu, as `MenuContext` names them. */
    menus: z.record(z.string(), z.array(MenuSchema)),
    icons: IconsContributionSchema,
    themes: z.array(RawThemeContributionSchema),
    /** By the list that they decorate. */
    views: z.record(z.string(), z.array(ViewContributionSchema)),
    onboarding: OnboardingSchema,
    /** Ids of what the extension provides. */
    features: z.array(z.string()),
  })
  .partial();

/** What an extension's `package.json` says to the application. */
export const ExtensionManifestSchema = z.looseObject({
  name: z.string(),
  displayName: z.string(),
  version: z.string(),
  publisher: z.string(),
  description: z.string(),
  /** The module that has `activate`, from the extension's folder. */
  main: text,
  icon: ImageSchema.optional(),
  repository: z
    .union([z.string(), z.object({ type: z.string(), url: z.string(), directory: text })])
    .optional(),
  homepage: text,
  /** Ids of the extensions that must run before this one. */
  extensionDependencies: z.array(z.string()).optional(),
  /** Ids of the extensions that are installed with this one. */
  extensionPack: z.array(z.string()).optional(),
  engines: z.object({ 'velkor-desktop': text }).optional(),
  contributes: ContributionsSchema.optional(),
});

export type ExtensionManifest = z.infer<typeof ExtensionManifestSchema>;
