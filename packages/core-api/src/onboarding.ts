import { z } from 'zod';

const MediaSchema = z.object({ path: z.string(), altText: z.string() });

export const OnboardingStatusSchema = z.enum(['completed', 'failed', 'skipped']);

export const OnboardingStateSchema = z.enum(['completed', 'failed']);

export const OnboardingEmbeddedComponentTypeSchema = z.enum([
  'createContainerProviderConnection',
  'createKubernetesProviderConnection',
]);

export const OnboardingStepItemSchema = z.object({
  value: z.string(),
  highlight: z.boolean().optional(),
  /** A when-clause. */
  when: z.string().optional(),
});

export const OnboardingStepSchema = z.object({
  id: z.string(),
  title: z.string(),
  description: z.string().optional(),
  media: MediaSchema.optional(),
  /** Runs when the step is shown. */
  command: z.string().optional(),
  completionEvents: z.array(z.string()).optional(),
  /** Rows of items. */
  content: z.array(z.array(OnboardingStepItemSchema)).optional(),
  component: OnboardingEmbeddedComponentTypeSchema.optional(),
  /** A when-clause. */
  when: z.string().optional(),
  /** How the user left the step. */
  status: OnboardingStatusSchema.optional(),
  /** The outcome that the step stands for. */
  state: OnboardingStateSchema.optional(),
});

/** A workflow that leads through an extension's set-up, as its manifest gives it. */
export const OnboardingSchema = z.object({
  title: z.string(),
  /** Workflows are offered in ascending order. */
  priority: z.number().optional(),
  description: z.string().optional(),
  media: MediaSchema.optional(),
  steps: z.array(OnboardingStepSchema),
  /** A when-clause. */
  enablement: z.string(),
});

/** The workflow with what the page shows of its extension. */
export const OnboardingInfoSchema = OnboardingSchema.extend({
  extension: z.string(),
  removable: z.boolean(),
  name: z.string(),
  displayName: z.string(),
  icon: z.string(),
  welcomeMessage: z.string().optional(),
  status: OnboardingStatusSchema.optional(),
});

export type OnboardingStatus = z.infer<typeof OnboardingStatusSchema>;
export type OnboardingState = z.infer<typeof OnboardingStateSchema>;
export type OnboardingEmbeddedComponentType = z.infer<typeof OnboardingEmbeddedComponentTypeSchema>;
export interface OnboardingStepItem extends z.infer<typeof OnboardingStepItemSchema> {}
export interface OnboardingStep extends z.infer<typeof OnboardingStepSchema> {}
export interface Onboarding extends z.infer<typeof OnboardingSchema> {}
export interface OnboardingInfo extends z.infer<typeof OnboardingInfoSchema> {}
