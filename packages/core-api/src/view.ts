import { z } from 'zod';

export const ViewContributionIconSchema = z.object({
  /** A when-clause. */
  when: z.string().optional(),
  icon: z.string(),
});

export const ViewContributionBadgeValueSchema = z.object({
  label: z.string(),
  color: z.union([z.string(), z.object({ light: z.string(), dark: z.string() })]).optional(),
});

export const ViewContributionBadgeSchema = z.object({
  /** A when-clause. */
  when: z.string().optional(),
  badge: ViewContributionBadgeValueSchema,
});

/** Decorates the rows of a list for which its when-clause holds. */
export const ViewContributionSchema = z.union([ViewContributionIconSchema, ViewContributionBadgeSchema]);

export type ViewContributionIcon = z.infer<typeof ViewContributionIconSchema>;
export type ViewContributionBadge = z.infer<typeof ViewContributionBadgeSchema>;
export type ViewContribution = z.infer<typeof ViewContributionSchema>;

export interface ViewInfo {
  extensionId: string;
  /** The list that the view decorates, such as `icons/containersList`. */
  viewId: string;
  value: ViewContribution;
}
