/*
 * Flattens a secret from the engine's API into one record with the engine's origin, using the id
 * where a name is lacking.
 */
import type { TypedEngineOrigin } from '@velkor-desktop/core-api/engine-info';
import type { SecretInfo } from '@velkor-desktop/core-api/secret-info';
import type Dockerode from 'dockerode';

export function toSecretInfo(secret: Dockerode.Secret, origin: TypedEngineOrigin): SecretInfo {
  const { ID: Id, Spec, CreatedAt, UpdatedAt } = secret;
  return { Id, Name: Spec?.Name || Id, CreatedAt, UpdatedAt, Labels: Spec?.Labels, ...origin };
}
