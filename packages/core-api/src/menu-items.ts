import type { ContainerPort } from './container-info.ts';
import type { EngineOrigin, TypedEngineOrigin } from './engine-info.ts';
import type { PodContainer } from './pod-info.ts';
import type { ProviderConnectionInfo } from './provider-connection-info.ts';
import type { ProviderInfo } from './provider-info.ts';
import type { SecretInfo } from './secret-info.ts';

interface ContainerMenuItem extends TypedEngineOrigin {
  id: string;
  name: string;
  /** The engine's word in upper case, such as `RUNNING`. */
  state: string;
  image: string;
  imageId: string;
  /** Those that are published. */
  ports: ContainerPort[];
  labels: Record<string, string>;
}

/** What extensions can rely on in the object that the command of a menu entry receives, by the menu. */
export interface MenuItems {
  'dashboard/container': ContainerMenuItem;
  /** The containers of one project on one engine. */
  'dashboard/compose': {
    name: string;
    engineId: string;
    /** `RUNNING` or `STOPPED`. */
    status: string;
    containers: ContainerMenuItem[];
  };
  /** One of the image's names. */
  'dashboard/image': EngineOrigin & {
    id: string;
    /** `<none>` for an image without one. */
    name: string;
    tag: string;
    digest: string;
    /** Bytes. */
    size: number;
    labels: Record<string, string>;
  };
  'dashboard/pod': EngineOrigin & { id: string; name: string; status: string; containers: PodContainer[] };
  'dashboard/volume': EngineOrigin & {
    name: string;
    driver: string;
    mountPoint: string;
    labels: Record<string, string>;
  };
  'dashboard/network': TypedEngineOrigin & {
    id: string;
    name: string;
    driver: string;
    labels: Record<string, string>;
  };
  'dashboard/secret': SecretInfo;
  'dashboard/container-connection': ProviderConnectionInfo;
  'dashboard/provider': Pick<ProviderInfo, 'id' | 'name' | 'status' | 'version' | 'extensionId'>;
}
