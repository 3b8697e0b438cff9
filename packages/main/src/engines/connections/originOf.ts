/*
 * Takes from a provider the plain fields that records carry to name their engine, with the
 * engine's type where that is wanted too.
 */
import type { EngineOrigin, TypedEngineOrigin } from '@velkor-desktop/core-api/engine-info';
import type { InternalContainerProvider } from './InternalContainerProvider.ts';

/** The fields by which a record tells its engine. */
export function originOf({ id, name }: InternalContainerProvider): EngineOrigin {
  return { engineId: id, engineName: name };
}

export function typedOriginOf(provider: InternalContainerProvider): TypedEngineOrigin {
  return { ...originOf(provider), engineType: provider.connection.type };
}
