/*
 * Creates a ProviderRegistry whose container engines are replaced by a small in-memory double. The
 * registry hands its connections to TestEngines, which notes their ids. A test then calls `attach`
 * with such an id to play the moment at which the engine's API becomes reachable.
 */
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { onTestFinished, vi } from 'vitest';
import type { ContainerEngines } from '../providers/ContainerEngines.ts';
import { ProviderRegistry } from '../providers/ProviderRegistry.ts';
import { createTestConfigurationRegistry } from './createTestConfigurationRegistry.ts';

/** Container engines that can be used as soon as a test attaches them. */
class TestEngines implements ContainerEngines {
  readonly #attached = new Set<string>();
  readonly #onApiAttached = new EventEmitter<string>();
  /**
   * Must stay below the emitter, as field initialisers run from top to bottom.
   */
  readonly onApiAttached = this.#onApiAttached.event;
  readonly registered: string[] = [];

  /**
   * The id joins provider and connection: provider `test` with connection `dev` gives `test.dev`.
   * Disposing the result takes one such entry out of the list again.
   */
  registerContainerConnection: ContainerEngines['registerContainerConnection'] = (provider, { name }) => {
    const engineId = `${provider.id}.${name}`;
    this.registered.push(engineId);
    return Disposable.create(() => this.registered.splice(this.registered.indexOf(engineId), 1));
  };

  isApiAttached(engineId: string): boolean {
    return this.#attached.has(engineId);
  }

  attach(engineId: string): void {
    // The id is added before the event fires, so a listener that asks `isApiAttached` straight
    // away gets true.
    this.#attached.add(engineId);
    this.#onApiAttached.fire(engineId);
  }
}

/** The application's own registry, and what it stands on. */
export async function createTestProviderRegistry() {
  const apiSender = new RecordingApiSender();
  const configurationRegistry = await createTestConfigurationRegistry();
  const engines = new TestEngines();
  const telemetry = { track: vi.fn(), aggregateTrack: vi.fn() };
  const registry = new ProviderRegistry(
    apiSender,
    { connections: engines },
    telemetry,
    configurationRegistry,
  );
  registry.init();
  onTestFinished(() => registry.dispose());
  return { registry, apiSender, configurationRegistry, engines, telemetry };
}
