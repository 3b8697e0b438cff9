/*
 * Checks at the type level that this package's records and Dockerode's fit, in the direction in
 * which data flows: what the client returns must extend the info types here, and the create
 * options here must extend what the client takes. The assertions do nothing at run time, so a
 * mismatch shows only where the tests are type-checked.
 */
import type Dockerode from 'dockerode';
import { expectTypeOf, test } from 'vitest';
import type { ContainerCreateOptions } from './container-create-options.ts';
import type { ContainerInfo, ContainerInspectInfo, ContainerStatsInfo } from './container-info.ts';
import type { ContainerConnectionRef, EngineOrigin, TypedEngineOrigin } from './engine-info.ts';
import type { EngineImageInfo, ImageInspectInfo } from './image-info.ts';
import type { NetworkCreateOptions, NetworkInfo } from './network-info.ts';
import type { ProviderContainerConnectionInfo } from './provider-connection-info.ts';
import type { VolumeCreateOptions, VolumeInspectInfo } from './volume-info.ts';

test("the engine client's own records fit once they say where they are from", () => {
  expectTypeOf<Dockerode.ContainerInspectInfo & EngineOrigin>().toExtend<ContainerInspectInfo>();
  expectTypeOf<Dockerode.ContainerStats & EngineOrigin>().toExtend<ContainerStatsInfo>();
  expectTypeOf<Dockerode.ImageInspectInfo & TypedEngineOrigin>().toExtend<ImageInspectInfo>();
  expectTypeOf<Dockerode.NetworkInspectInfo & TypedEngineOrigin>().toExtend<NetworkInfo>();
  expectTypeOf<Dockerode.VolumeInspectInfo & EngineOrigin>().toExtend<VolumeInspectInfo>();
  // The picked fields come from the target type itself, so they fit by construction and the check
  // is about the remaining ones.
  expectTypeOf<
    Dockerode.ContainerInfo & TypedEngineOrigin & Pick<ContainerInfo, 'StartedAt' | 'ImageBase64RepoTag'>
  >().toExtend<ContainerInfo>();
  expectTypeOf<
    Dockerode.ImageInfo & TypedEngineOrigin & Pick<EngineImageInfo, 'Digest' | 'isManifest'>
  >().toExtend<EngineImageInfo>();
});

test('the client takes the options that the page sends', () => {
  // The direction is reversed here: an option that the client types differently must fail.
  expectTypeOf<ContainerCreateOptions>().toExtend<Dockerode.ContainerCreateOptions>();
  expectTypeOf<NetworkCreateOptions>().toExtend<Dockerode.NetworkCreateOptions>();
  expectTypeOf<VolumeCreateOptions>().toExtend<Dockerode.VolumeCreateOptions>();
});

test("a provider's connection record names its engine", () => {
  expectTypeOf<ProviderContainerConnectionInfo>().toExtend<ContainerConnectionRef>();
});
