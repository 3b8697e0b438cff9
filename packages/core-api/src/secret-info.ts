import type { ContainerConnectionRef, TypedEngineOrigin } from './engine-info.ts';

/** A secret that an engine keeps for its containers; its data is never shown. */
export interface SecretInfo extends TypedEngineOrigin {
  Id: string;
  /** The id when the secret has no name. */
  Name: string;
  /** A date text. */
  CreatedAt?: string;
  UpdatedAt?: string;
  Labels?: Record<string, string> | null;
}

export interface SecretCreateOptions {
  provider: ContainerConnectionRef;
  name: string;
  data: string;
  labels?: Record<string, string>;
}
