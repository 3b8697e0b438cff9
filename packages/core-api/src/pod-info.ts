import type { ContainerConnectionRef, EngineOrigin } from './engine-info.ts';
import type { PortMapping } from './velkor-container-spec.ts';

export interface PodInfo extends EngineOrigin {
  Id: string;
  Name: string;
  Status: string;
  /** A date text. */
  Created: string;
  Labels?: Record<string, string> | null;
  Namespace?: string;
  Networks?: string[] | null;
  Containers: PodContainer[];
  node?: string;
  kind: 'velkor';
}

export interface PodContainer {
  Id: string;
  /** One name, in spite of the field's. */
  Names: string;
  Status: string;
}

/** What the engine tells of a pod, which only people read. */
export type PodInspectInfo = EngineOrigin & Record<string, unknown>;

export interface PodCreateOptions {
  name: string;
  portmappings?: PortMapping[];
  /** The first engine with pods when not given. */
  provider?: ContainerConnectionRef;
}
