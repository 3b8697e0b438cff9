/*
 * Offers the engines' YAML generation as a generator that enters itself into the registry. `init`
 * registers it as the default, and `dispose`, which the container calls before it lets go of the
 * object, takes it back. In between, `generate` asks the engine of each item and joins the texts
 * into one YAML stream.
 */
import type { KubernetesGeneratorProvider } from '@velkor-desktop/api';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type {
  KubeGeneratorArgument,
  KubeGeneratorResult,
  KubernetesGeneratorType,
} from '@velkor-desktop/core-api/kube-generator';
import { inject, injectable, preDestroy } from 'inversify';
import { ContainerProviderRegistry } from '../../engines/ContainerProviderRegistry.ts';
import type { KubeOperations } from '../../engines/kube/KubeOperations.ts';
import { KubernetesGeneratorRegistry } from './KubernetesGeneratorRegistry.ts';

/** The default generator: the Velkor engines make the YAML of what is theirs. */
@injectable()
export class VelkorKube implements KubernetesGeneratorProvider {
  readonly name = 'VelkorKube';
  readonly types: KubernetesGeneratorType[] = ['Compose', 'Container', 'Pod'];
  /**
   * Undefined until `init`, so `dispose` does nothing before that.
   */
  #registration: Disposable | undefined;

  constructor(
    @inject(ContainerProviderRegistry)
    private readonly engines: { readonly kube: Pick<KubeOperations, 'generateVelkorKube'> },
    @inject(KubernetesGeneratorRegistry) private readonly registry: KubernetesGeneratorRegistry,
  ) {}

  init(): void {
    this.#registration = this.registry.registerDefaultKubeGenerator(this);
  }

  async generate(items: KubeGeneratorArgument[]): Promise<KubeGeneratorResult> {
    const { kube } = this.engines;
    // All items are asked at once, yet the texts keep the order of the items. One failure fails
    // the whole.
    const texts = await Promise.all(items.map(item => kube.generateVelkorKube(item.engineId, namesOf(item))));
    return { yaml: texts.join('\n---\n') };
  }

  @preDestroy()
  dispose(): void {
    this.#registration?.dispose();
  }
}

/**
 * The first property that is there wins: an item with both `containers` and `pods` gives its
 * containers.
 */
function namesOf(item: KubeGeneratorArgument): string[] {
  if ('containers' in item) return item.containers;
  if ('compose' in item) return item.compose;
  if ('pods' in item) return item.pods;
  throw new Error('Either containers, compose or pods property must be defined.');
}
