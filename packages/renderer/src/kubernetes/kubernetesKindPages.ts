import { kubernetesKinds } from '@velkor-desktop/core-api/kubernetes-resources';
import { kubernetesLists } from './kubernetesLists.ts';

/** The resources that lists show, by what their objects say that they are. */
export const kubernetesKindPages = new Map(
  kubernetesLists.flatMap(({ path, icon, resources }) =>
    resources.map(({ resource, title, ...page }) => {
      const { kind, isClusterWide = false } = kubernetesKinds[resource];
      return [
        kind,
        {
          ...page,
          title: `${title ?? kind} Details`,
          icon,
          isClusterWide,
          listPath: path,
          /** Where the routes of its details pages begin. */
          detailsPath: resources.length > 1 ? `${path}/${kind.toLowerCase()}` : path,
        },
      ] as const;
    }),
  ),
);
