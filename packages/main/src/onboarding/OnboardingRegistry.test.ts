/*
 * Tests the OnboardingRegistry with a real context registry and a recording sender, both made anew
 * for each test. The cases follow a workflow through its life: registering it with its images,
 * listing it, noting statuses and resetting them. The small helpers fill in an extension's details
 * and read the statuses back through the registry's public method.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Onboarding } from '@velkor-desktop/core-api/onboarding';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { beforeEach, expect, test } from 'vitest';
import { ContextRegistry } from '../context/ContextRegistry.ts';
import { product } from '../product/product.ts';
import { type OnboardingExtension, OnboardingRegistry } from './OnboardingRegistry.ts';

const SVG = '<svg/>';
/**
 * The six bytes of the SVG give exactly eight base64 characters, so there is no padding.
 */
const SVG_URL = 'data:image/svg+xml;base64,PHN2Zy8+';

let apiSender: RecordingApiSender;
let context: ContextRegistry;
let registry: OnboardingRegistry;

beforeEach(() => {
  apiSender = new RecordingApiSender();
  context = new ContextRegistry(apiSender);
  registry = new OnboardingRegistry(context, product);
});

/**
 * Shared by the tests, which works because the registry stores copies of the workflow and its
 * steps.
 */
const workflow: Onboarding = {
  title: 'Set up',
  enablement: 'true',
  steps: [
    { id: 'welcomeView', title: 'Welcome' },
    { id: 'installCommand', title: 'Install', command: 'install' },
  ],
};

/**
 * The folder does not exist, so no image is found unless a test passes its own path.
 */
function extension(id: string, parts: Partial<OnboardingExtension> = {}): OnboardingExtension {
  return { id, path: '/nonexistent', name: 'kind', removable: true, manifest: {}, ...parts };
}

/**
 * The workflow's own status comes first, then one for each step. Undefined means that none has
 * been set.
 */
function statuses(id: string): unknown[] {
  const info = registry.getOnboarding(id);
  return [info?.status, ...(info?.steps ?? []).map(({ status }) => status)];
}

test('gives the page the extension’s details and the images themselves', async () => {
  const path = await createTemporaryFolder();
  writeFileSync(join(path, 'icon.svg'), SVG);
  const media = { path: 'icon.svg', altText: 'Kind' };
  // No such file is written, so the path is expected back unchanged.
  const missing = { path: 'missing.png', altText: 'Missing' };
  const manifest = { displayName: 'Kind', description: 'Local clusters', icon: 'icon.svg' };

  // The contributed description is there to lose against the one in the manifest.
  const registration = registry.registerOnboarding(extension('acme.kind', { path, manifest }), {
    ...workflow,
    description: 'Replaced',
    media,
    steps: [
      { id: 'aView', title: 'A', media },
      { id: 'bView', title: 'B', media: missing },
    ],
  });
  const image = { path: SVG_URL, altText: 'Kind' };
  expect(registry.getOnboarding('acme.kind')).toEqual({
    title: 'Set up',
    enablement: 'true',
    extension: 'acme.kind',
    removable: true,
    name: 'kind',
    displayName: 'Kind',
    description: 'Local clusters',
    icon: SVG_URL,
    media: image,
    welcomeMessage: 'Get started with Velkor Desktop',
    steps: [
      { id: 'aView', title: 'A', media: image },
      { id: 'bView', title: 'B', media: missing },
    ],
  });

  // Without a display name the plain name is used, and without media the manifest's icon takes
  // that place.
  registry.registerOnboarding(extension('acme.plain', { path, manifest: { icon: 'icon.svg' } }), workflow);
  expect(registry.getOnboarding('acme.plain')).toMatchObject({
    displayName: 'kind',
    description: '',
    icon: '',
    media: { path: SVG_URL, altText: 'icon' },
  });

  registration.dispose();
  expect(registry.getOnboarding('acme.kind')).toBeUndefined();
});

test('lists the application’s own workflows first, each group by priority', () => {
  for (const [id, removable, priority] of [
    ['none', true, undefined],
    ['hundred', true, 100],
    ['ten', true, 10],
    ['bundled', false, 500],
  ] as const) {
    registry.registerOnboarding(extension(id, { removable }), { ...workflow, priority });
  }
  // "bundled" leads despite its 500, as it is not removable. "none" counts as 100 and ties with
  // "hundred", and the stable sort leaves them in the order of registration.
  expect(registry.listOnboarding().map(info => info.extension)).toEqual([
    'bundled',
    'ten',
    'none',
    'hundred',
  ]);
});

test('keeps the status of a workflow and of its steps, and never in the manifest', () => {
  registry.registerOnboarding(extension('acme.kind'), workflow);
  registry.updateStepState('completed', 'acme.kind', 'welcomeView');
  // Without a step id the status belongs to the workflow and leaves its steps alone.
  registry.updateStepState('skipped', 'acme.kind');
  expect(statuses('acme.kind')).toEqual(['skipped', 'completed', undefined]);
  expect(workflow.steps[0]).not.toHaveProperty('status');

  expect(() => registry.updateStepState('failed', 'acme.other')).toThrow(
    'No onboarding for extension acme.other',
  );
  expect(() => registry.updateStepState('failed', 'acme.kind', 'gone')).toThrow(
    'No onboarding step with id gone for extension acme.kind',
  );
  // Both failed calls threw before they set anything.
  expect(statuses('acme.kind')).toEqual(['skipped', 'completed', undefined]);
});

test('a reset forgets the statuses and, silently, what the extension noted in the context', () => {
  registry.registerOnboarding(extension('ext.a'), workflow);
  registry.updateStepState('completed', 'ext.a', 'installCommand');
  registry.updateStepState('completed', 'ext.a');
  // The reset removes keys that start with "ext.a.onboarding". The first two do, the second
  // because the prefix has no closing dot. The third belongs to "ext.ab", and the last has nothing
  // to do with onboarding.
  for (const key of [
    'ext.a.onboarding.installed',
    'ext.a.onboardingDone',
    'ext.ab.onboarding.x',
    'ext.a.ready',
  ]) {
    context.setValue(key, true);
  }

  // An unknown id is skipped as long as another one is known.
  registry.resetOnboarding(['ext.a', 'ext.gone']);
  expect(statuses('ext.a')).toEqual([undefined, undefined, undefined]);
  expect(Object.keys(context.value)).toEqual(['ext.ab.onboarding.x', 'ext.a.ready']);
  // The values are gone, but no message about it was sent.
  expect(apiSender.dataOf('context-key-removed')).toEqual([]);

  // An empty list returns early, whereas a list of unknown ids only is an error.
  registry.resetOnboarding([]);
  expect(() => registry.resetOnboarding(['ext.gone', 'ext.lost'])).toThrow(
    'No onboarding found for extensions ext.gone,ext.lost',
  );
});
