import type { EngineOrigin } from '@velkor-desktop/core-api/engine-info';
import type { ViewContributionBadge } from '@velkor-desktop/core-api/view';
import type { IconType } from '@velkor-desktop/ui';

/** Stands for the name of an image that has none. */
export const NO_NAME = '<none>';

/** One name of an engine's image as every screen shows it; an image without names has one record too. */
export interface ImageInfoUI extends EngineOrigin {
  id: string;
  shortId: string;
  /** Seconds since the Unix epoch. */
  createdAt: number;
  /** As it was when the record was made. */
  age: string;
  /** Bytes. */
  size: number;
  humanSize: string;
  arch: string;
  /** `NO_NAME` for an image without one. */
  name: string;
  /** Of an image without a name, which was pulled by its digest, the repository. */
  shownName: string;
  tag: string;
  /** Name and tag as routes have them. */
  base64RepoTag: string;
  selected?: boolean;
  /** Whether a container uses it, or what an action is about to make of the image. */
  status: string;
  badges: ViewContributionBadge['badge'][];
  icon: IconType;
  labels: Record<string, string>;
  isManifest: boolean;
  digest: string;
  /** The images of a manifest. */
  children: ImageInfoUI[];
}
