import { resolve } from 'node:path';
import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import type { onboarding } from '@velkor-desktop/core-api/bridge/onboarding';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { IconSource } from '@velkor-desktop/core-api/icon-source';
import type { Onboarding, OnboardingInfo, OnboardingStatus } from '@velkor-desktop/core-api/onboarding';
import { inject, injectable } from 'inversify';
import { ContextRegistry } from '../context/ContextRegistry.ts';
import { getBase64Image } from '../icons/getBase64Image.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';
import { missingStepSuffixes } from './missingStepSuffixes.ts';

/** What the registry wants to know of an extension. */
export interface OnboardingExtension {
  id: string;
  path: string;
  name: string;
  removable: boolean;
  manifest: { displayName?: string; description?: string; icon?: IconSource };
}

const DEFAULT_PRIORITY = 100;

/** Keeps the workflows that lead through the set-up of extensions, and how far the user has come in them. */
@injectable()
export class OnboardingRegistry implements HandlersOf<typeof onboarding> {
  readonly #onboardings = new Map<string, OnboardingInfo>();

  constructor(
    @inject(ContextRegistry) private readonly contextRegistry: ContextRegistry,
    @inject(ProductConfiguration) private readonly product: ProductConfiguration,
  ) {}

  registerOnboarding(extension: OnboardingExtension, contributed: Onboarding): Disposable {
    for (const warning of contributed.steps.flatMap(missingStepSuffixes)) {
      console.warn(`[${extension.id}]: ${warning}`);
    }
    const { displayName, description } = extension.manifest;
    const media = withImage(extension, contributed.media);
    this.#onboardings.set(extension.id, {
      ...contributed,
      media: media ?? iconOf(extension),
      steps: contributed.steps.map(step => ({ ...step, media: withImage(extension, step.media) })),
      extension: extension.id,
      removable: extension.removable,
      name: extension.name,
      displayName: displayName || extension.name,
      description: description ?? '',
      icon: media?.path ?? '',
      welcomeMessage: `Get started with ${this.product.name}`,
    });
    return Disposable.create(() => this.unregisterOnboarding(extension.id));
  }

  unregisterOnboarding(extensionId: string): void {
    this.#onboardings.delete(extensionId);
  }

  getOnboarding(extensionId: string): OnboardingInfo | undefined {
    return this.#onboardings.get(extensionId);
  }

  /** Those of extensions that are part of the application first, each group by its priorities. */
  listOnboarding(): OnboardingInfo[] {
    return [...this.#onboardings.values()].sort(
      (a, b) =>
        Number(a.removable) - Number(b.removable) ||
        (a.priority ?? DEFAULT_PRIORITY) - (b.priority ?? DEFAULT_PRIORITY),
    );
  }

  updateStepState(status: OnboardingStatus, extensionId: string, stepId?: string): void {
    const workflow = this.#onboardings.get(extensionId);
    if (!workflow) throw new Error(`No onboarding for extension ${extensionId}`);
    const target = stepId === undefined ? workflow : workflow.steps.find(({ id }) => id === stepId);
    if (!target) throw new Error(`No onboarding step with id ${stepId} for extension ${extensionId}`);
    target.status = status;
  }

  /** Forgets how far the user has come, and what the extensions have noted of it in the context. */
  resetOnboarding(extensionIds: string[]): void {
    if (extensionIds.length === 0) return;
    const workflows = extensionIds.flatMap(id => this.#onboardings.get(id) ?? []);
    if (workflows.length === 0) throw new Error(`No onboarding found for extensions ${extensionIds}`);
    for (const workflow of workflows) {
      for (const target of [workflow, ...workflow.steps]) delete target.status;
      this.#removeContextValues(`${workflow.extension}.onboarding`);
    }
  }

  #removeContextValues(prefix: string): void {
    for (const key of Object.keys(this.contextRegistry.value)) {
      // The page that asks for the reset removes them from its own values.
      if (key.startsWith(prefix)) this.contextRegistry.removeValue(key, true);
    }
  }
}

function iconOf({ path, manifest: { icon } }: OnboardingExtension): Onboarding['media'] {
  const image = typeof icon === 'string' ? getBase64Image(resolve(path, icon)) : undefined;
  return image ? { path: image, altText: 'icon' } : undefined;
}

/** The media with the image itself in place of its path, where there is such a file. */
function withImage<Media extends { path: string }>(
  extension: OnboardingExtension,
  media: Media | undefined,
): Media | undefined {
  if (!media?.path) return undefined;
  return { ...media, path: getBase64Image(resolve(extension.path, media.path)) ?? media.path };
}
