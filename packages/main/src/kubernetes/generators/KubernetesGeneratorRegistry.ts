import type { KubernetesGeneratorProvider } from '@velkor-desktop/api';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type {
  KubeGeneratorArgument,
  KubeGeneratorInfo,
  KubeGeneratorResult,
  KubernetesGeneratorType,
} from '@velkor-desktop/core-api/kube-generator';
import { injectable } from 'inversify';
import { requireDefined } from '../../errors/requireDefined.ts';

/** Keeps what can make Kubernetes YAML of containers, pods and Compose projects: the application's own and that of extensions. */
@injectable()
export class KubernetesGeneratorRegistry {
  /** By id, which is never used again. */
  readonly #generators = new Map<string, KubernetesGeneratorProvider>();
  #count = 0;
  #defaultId: string | undefined;

  /** Generates wherever nobody chooses another one. */
  registerDefaultKubeGenerator(generator: KubernetesGeneratorProvider): Disposable {
    this.#defaultId = String(this.#count);
    return this.registerKubeGenerator(generator);
  }

  registerKubeGenerator(generator: KubernetesGeneratorProvider): Disposable {
    const id = String(this.#count++);
    this.#generators.set(id, generator);
    return Disposable.create(() => this.unregisterKubeGenerator(id));
  }

  unregisterKubeGenerator(id: string): void {
    this.#generators.delete(id);
  }

  /** The default one when none is named. */
  getKubeGenerator(id = this.#defaultId): KubernetesGeneratorProvider | undefined {
    return id === undefined ? undefined : this.#generators.get(id);
  }

  /** Those that can generate from each of the types. */
  getKubeGeneratorsInfos(
    wanted: KubernetesGeneratorType | KubernetesGeneratorType[] = [],
  ): KubeGeneratorInfo[] {
    return [...this.#generators]
      .map(([id, { name, types }]) => ({ id, name, types: [types].flat(), default: id === this.#defaultId }))
      .filter(({ types }) => [wanted].flat().every(type => types.includes(type)));
  }

  async generateKube(items: KubeGeneratorArgument[], generatorId?: string): Promise<KubeGeneratorResult> {
    const generator = this.getKubeGenerator(generatorId);
    return requireDefined(generator, `kubeGenerator with id ${generatorId} cannot be found.`).generate(items);
  }

  /** YAML for containers or pods of one engine. */
  async generateVelkorKube(engineId: string, names: string[]): Promise<string> {
    const generator = requireDefined(this.getKubeGenerator(), 'Cannot find default KubeGenerator.');
    const { yaml } = await generator.generate([{ engineId, containers: names }]);
    return yaml;
  }
}
