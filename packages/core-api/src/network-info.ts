/*
 * Builds on dockerode's network types and adds to an inspected network the engine that it belongs
 * to.
 */
import type * as Dockerode from 'dockerode';
import type { TypedEngineOrigin } from './engine-info.ts';

export interface NetworkInfo extends Dockerode.NetworkInspectInfo, TypedEngineOrigin {}

export type NetworkCreateOptions = Omit<Dockerode.NetworkCreateOptions, 'abortSignal'>;

export interface CreatedNetwork {
  Id: string;
  engineId: string;
}
