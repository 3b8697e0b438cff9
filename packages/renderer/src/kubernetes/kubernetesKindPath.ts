import { kubernetesKindPages } from './kubernetesKindPages.ts';

/** The segment under which a kind's list is found: "deployments" for "Deployment". */
export function kubernetesKindPath(kind: string): string {
  return kubernetesKindPages.get(kind)?.listPath ?? `${kind.toLowerCase()}s`;
}
