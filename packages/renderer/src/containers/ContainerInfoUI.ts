import type { ContainerPort } from '@velkor-desktop/core-api/container-info';
import type { TypedEngineOrigin } from '@velkor-desktop/core-api/engine-info';
import type { IconType } from '@velkor-desktop/ui';
import type { ActionTraces } from '../stores/ActionTraces.ts';

export const ContainerGroupInfoTypeUI = {
  STANDALONE: 'standalone',
  COMPOSE: 'compose',
  POD: 'pod',
  DOCKER: 'docker',
  VELKOR: 'velkor',
} as const;

export type ContainerGroupInfoTypeUI =
  (typeof ContainerGroupInfoTypeUI)[keyof typeof ContainerGroupInfoTypeUI];

/** What a container belongs to: its compose project, its pod, or only itself. */
export interface ContainerGroup extends TypedEngineOrigin {
  name: string;
  type: ContainerGroupInfoTypeUI;
  id: string;
  status?: string;
}

/** A container as every screen shows it. */
export interface ContainerInfoUI extends TypedEngineOrigin, ActionTraces {
  id: string;
  shortId: string;
  name: string;
  image: string;
  shortImage: string;
  /** The engine's word in upper case, or what an action is about to make of the container. */
  state: string;
  startedAt: string;
  /** As it was when the record was made. */
  uptime: string;
  command?: string;
  /** Those that are published. */
  ports: ContainerPort[];
  portsAsString: string;
  displayPort: string;
  hasPublicPort: boolean;
  openingUrl: string;
  groupInfo: ContainerGroup;
  selected?: boolean;
  created: number;
  labels: Record<string, string>;
  isInfra: boolean;
  icon: IconType;
  imageBase64RepoTag: string;
  imageHref: string;
  imageId: string;
  /** Each begins with a slash. */
  names: string[];
}

/** A group as the list shows it, with those of its containers that pass the filters. */
export interface ContainerGroupInfoUI extends ContainerGroup, ActionTraces {
  selected?: boolean;
  containers: ContainerInfoUI[];
  allContainersCount: number;
}

/** A row of the containers list. */
export type ListedRecord = ContainerGroupInfoUI | ContainerInfoUI;
