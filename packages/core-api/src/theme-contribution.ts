import { z } from 'zod';

/** A theme as an extension's manifest describes it. */
export const RawThemeContributionSchema = z.object({
  id: z.string(),
  /** As the user sees it. */
  name: z.string(),
  /** The theme that gives the colours which this one leaves out. */
  parent: z.string(),
  /** By the colour's id in camel case. */
  colors: z.record(z.string(), z.string()),
});

export interface ThemeContribution extends z.infer<typeof RawThemeContributionSchema> {}
