/*
 * Declares the requests that list, create, inspect and remove engine secrets. A secret is
 * addressed by its engine's id and its own together.
 */
import type { EngineObjectRef } from '../engine-info.ts';
import type { SecretCreateOptions, SecretInfo } from '../secret-info.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

type Secret = [engineId: string, secretId: string];

/**
 * Shares its area name with `images` and `simpleContainers`, so operation names must differ among
 * them.
 */
export const engineSecrets = area('container-provider-registry', {
  listSecrets: request<[], SecretInfo[]>(),
  createSecret: request<[options: SecretCreateOptions], EngineObjectRef>(),
  inspectSecret: request<Secret, SecretInfo>(),
  removeSecret: request<Secret, void>(),
});
