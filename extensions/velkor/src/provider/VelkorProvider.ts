/*
 * Creates the provider from what the binary tells within a short wait, and hands it out until it
 * is disposed. `init` has to finish before the getter is read, and after `dispose` the getter
 * throws again.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { type Provider, type ProviderLink, provider } from '@velkor-desktop/api';
import { product } from '../../package.json';
import { getDetectionChecks } from '../engine/describeInstallation.ts';
import type { VelkorBinary } from '../engine/VelkorBinary.ts';

const WEBSITE = 'https://engine.velkor.example';
const INSTALLATION_GUIDE = `${WEBSITE}/docs/installation`;
/** The page waits for the extension to start. A program that is slow to tell its version is heard later. */
const PATIENCE = 100;
const GETTING_STARTED = 'Core Velkor Engine';

/** Owns the provider through which the application shows the engine. */
export class VelkorProvider {
  #provider: Provider | undefined;

  constructor(private readonly velkorBinary: Pick<VelkorBinary, 'getBinaryInfo'>) {}

  get provider(): Provider {
    if (!this.#provider) throw new Error('Velkor provider not initialized');
    return this.#provider;
  }

  async init(): Promise<void> {
    // The object around the answer tells "no engine", `{ installed: undefined }`, from "no answer
    // yet", the bare `undefined` of the timer.
    const answer = this.velkorBinary.getBinaryInfo().then(installed => ({ installed }));
    // After 100 ms the provider starts as `unknown`, and a later answer isn't used here. If the
    // question fails before that, `init` fails too and creates no provider.
    const known = await Promise.race([answer, sleep(PATIENCE, undefined)]);
    // An empty version becomes `undefined`, which leads to `not-installed` below.
    const version = known?.installed?.version || undefined;
    const status = version ? 'installed' : 'not-installed';
    this.#provider = provider.createProvider({
      name: 'Velkor',
      id: 'velkor',
      status: known ? status : 'unknown',
      version,
      detectionChecks: known && getDetectionChecks(known.installed),
      images: { icon: './icon.png', logo: './logo.png' },
      emptyConnectionMarkdownDescription: `Velkor is a lightweight, open-source container runtime and image management tool that enables users to run and manage containers without the need for a separate daemon.\n\nMore information: [${new URL(WEBSITE).host}](${WEBSITE})`,
      links: getLinks(product.dockerCompatibilityGuide),
    });
  }

  dispose(): void {
    // Does nothing before `init` or when called again.
    this.#provider?.dispose();
    this.#provider = undefined;
  }
}

function getLinks(dockerCompatibilityGuide: string): ProviderLink[] {
  const group = GETTING_STARTED;
  // Without an address for the Docker guide its entry is left out, and the later links move up by
  // one.
  return [
    { title: 'Website', url: WEBSITE },
    { title: 'Installation guide', url: INSTALLATION_GUIDE },
    ...(dockerCompatibilityGuide
      ? [{ title: 'Docker compatibility guide', url: dockerCompatibilityGuide }]
      : []),
    { title: 'Join the community', url: `${WEBSITE}/community` },
    { title: 'Getting started with containers', url: `${WEBSITE}/docs/getting-started`, group },
    { title: 'View velkor commands', url: `${WEBSITE}/docs/commands`, group },
    { title: 'Set up velkor', url: INSTALLATION_GUIDE, group },
    { title: 'View all tutorials', url: `${WEBSITE}/docs/tutorials`, group },
  ];
}
