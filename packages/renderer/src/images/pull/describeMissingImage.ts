/** Why a pulled image can't be shown: the engine doesn't list it, or doesn't answer. */
export function describeMissingImage(name: string, engine: string, isUnreachable = false): string {
  return isUnreachable
    ? `Image ${name} has been pulled but ${engine} could not be asked about it.`
    : `Image ${name} has been pulled but it could not be found on ${engine}.`;
}
