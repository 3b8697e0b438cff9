/** Whether the engine's program says that it can't read machines which an older version has made. */
export function isIncompatibleMachineOutput(output: string | undefined): boolean {
  return /incompatible machine config|cannot unmarshal string/.test(output ?? '');
}

/** Whether Windows' subsystem for Linux has failed, and not the engine. */
export function isWSLServiceError(output: string | undefined): boolean {
  return /wsl\/service\/|exit status 0xffffffff|wsl_e_/i.test(output ?? '');
}
