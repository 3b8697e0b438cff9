import { z } from 'zod';

/** The icons that an extension's manifest contributes, by id. */
export const IconsContributionSchema = z.record(
  z.string(),
  z.object({
    description: z.string().optional(),
    default: z.object({ fontPath: z.string().optional(), fontCharacter: z.string() }).optional(),
  }),
);

export type IconsContribution = z.infer<typeof IconsContributionSchema>;

export interface FontInfo {
  fontId: string;
  src: FontSource[];
}

export interface FontSource {
  /** The file's path. */
  location: string;
  /** A CSS `url()` of the file. */
  browserURL: string;
  format: 'woff2';
}

/** A glyph of an icon font. */
export interface IconDefinition {
  description?: string;
  /** The character's escape, such as `\EA01`. */
  fontCharacter: string;
  font: FontInfo;
}

export interface IconInfo {
  /** Other contributions refer to the icon as `${id}`. */
  id: string;
  definition: IconDefinition;
}
