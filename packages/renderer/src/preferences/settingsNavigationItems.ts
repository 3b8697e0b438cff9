import type { IconType } from '@velkor-desktop/ui';
import AuthenticationSettingsIcon from '../icons/AuthenticationSettingsIcon.svelte';
import CliToolsIcon from '../icons/CliToolsIcon.svelte';
import DockerCompatibilityIcon from '../icons/DockerCompatibilityIcon.svelte';
import ExperimentalIcon from '../icons/ExperimentalIcon.svelte';
import KubernetesSettingsIcon from '../icons/KubernetesSettingsIcon.svelte';
import ProxyIcon from '../icons/ProxyIcon.svelte';
import RegistriesIcon from '../icons/RegistriesIcon.svelte';
import ResourcesIcon from '../icons/ResourcesIcon.svelte';

/** What decides whether the settings have some of their pages. */
export interface SettingsNavigationConditions {
  isDockerCompatibilityEnabled: boolean;
  hasExperimental: boolean;
  /** Ids of what extensions provide. */
  features: readonly string[];
}

export interface SettingsNavigationItem {
  title: string;
  href: string;
  icon: IconType;
  visible: (conditions: SettingsNavigationConditions) => boolean;
}

const always = (): boolean => true;

/** The settings pages that are there whatever extensions contribute, in the order of their entries. */
export const settingsNavigationItems: readonly SettingsNavigationItem[] = [
  { title: 'Resources', href: '/preferences/resources', icon: ResourcesIcon, visible: always },
  { title: 'Proxy', href: '/preferences/proxies', icon: ProxyIcon, visible: always },
  {
    title: 'Docker Compatibility',
    href: '/preferences/docker-compatibility',
    icon: DockerCompatibilityIcon,
    visible: ({ isDockerCompatibilityEnabled }) => isDockerCompatibilityEnabled,
  },
  { title: 'Registries', href: '/preferences/registries', icon: RegistriesIcon, visible: always },
  {
    title: 'Authentication',
    href: '/preferences/authentication-providers',
    icon: AuthenticationSettingsIcon,
    visible: always,
  },
  { title: 'CLI Tools', href: '/preferences/cli-tools', icon: CliToolsIcon, visible: always },
  {
    title: 'Kubernetes',
    href: '/preferences/kubernetes-contexts',
    icon: KubernetesSettingsIcon,
    // An extension with this feature has a page of its own for the contexts.
    visible: ({ features }) => !features.includes('kubernetes-contexts-manager'),
  },
  {
    title: 'Experimental',
    href: '/preferences/experimental',
    icon: ExperimentalIcon,
    visible: ({ hasExperimental }) => hasExperimental,
  },
];
