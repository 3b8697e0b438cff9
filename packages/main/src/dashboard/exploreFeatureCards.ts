import type { ExploreFeature } from '@velkor-desktop/core-api/explore-feature';

/** The cards in their order; `learnMore` is the path on the product's website. */
export const exploreFeatureCards: readonly Omit<ExploreFeature, 'show' | 'img' | 'tutorialLink'>[] = [
  {
    id: 'start-a-container',
    title: 'Start a Container',
    description:
      'With Velkor Desktop, you can start a container from an image on your container engine. You can interact with the running container by using the terminal or by opening your browser to the exposed ports.',
    buttonIcon: 'fas fa-circle-plus',
    buttonTitle: 'Create Container',
    buttonLink: '/containers',
    learnMore: '/docs/containers/starting-a-container',
    when: 'containerListLength === 0 && runningContainerConnections > 0',
  },
  {
    id: 'explore-kubernetes',
    title: 'Explore Kubernetes',
    description:
      'Velkor Desktop and Velkor have many features allowing easy migration from containers to Kubernetes. Inspect, configure, and orchestrate your pods, services, and deployments with ease.',
    buttonIcon: 'velkor-desktop-icon-kube-icon',
    buttonTitle: 'Manage Kubernetes',
    buttonLink: '/kubernetes/dashboard',
    learnMore: '/docs/kubernetes',
    when: '!kubernetesConnections && !reachableContexts',
  },
  {
    id: 'install-extensions',
    title: 'Install Extensions',
    description:
      'Installing an extension is a great way to expand the capabilities of Velkor Desktop. You have the option to install an extension from the catalog or a custom extension of your choice.',
    buttonIcon: 'fas fa-book-open',
    buttonTitle: 'Open Catalog',
    buttonLink: '/extensions',
    learnMore: '/docs/extensions/install',
    when: 'installedExtensionsNumber === 0',
  },
  {
    id: 'manage-docker',
    title: 'Manage Docker',
    description:
      'With Velkor Desktop, you can configure a Docker-compatible environment using the Settings page. After configuration, your Docker tools are directed to use the Velkor engine and your Compose application can be run using the Velkor CLI.',
    buttonIcon: 'fas fa-gears',
    buttonTitle: 'Manage compatibility',
    buttonLink: '/preferences/docker-compatibility',
    learnMore: '/docs/migrating-from-docker/managing-docker-compatibility',
    when: 'isDockerCompatibilityEnabled',
  },
];
