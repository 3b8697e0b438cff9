/*
 * Builds a generator as a plain object around the engines, without registering it anywhere. Each
 * item goes to its own engine, and the texts are joined as YAML documents.
 */
import type { KubernetesGeneratorProvider } from '@velkor-desktop/api';
import type { KubeGeneratorArgument } from '@velkor-desktop/core-api/kube-generator';
import type { KubeOperations } from '../../engines/kube/KubeOperations.ts';

/** Lets the Velkor engines make the YAML of what is theirs. */
export function createVelkorKube(
  engines: Pick<KubeOperations, 'generateVelkorKube'>,
): KubernetesGeneratorProvider {
  return {
    name: 'VelkorKube',
    types: ['Compose', 'Container', 'Pod'],
    async generate(items) {
      // An item without names rejects in its own callback, so the others are still asked, but the
      // result fails.
      const texts = await Promise.all(
        items.map(async item => engines.generateVelkorKube(item.engineId, namesOf(item))),
      );
      return { yaml: texts.join('\n---\n') };
    },
  };
}

function namesOf(item: KubeGeneratorArgument): string[] {
  if ('containers' in item) return item.containers;
  if ('compose' in item) return item.compose;
  if ('pods' in item) return item.pods;
  throw new Error('Either containers, compose or pods property must be defined.');
}
