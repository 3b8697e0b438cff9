/*
 * Lets an extension run commands: the command, its arguments and its options go to the shared exec
 * service unchanged.
 */
import type { ProcessNamespace } from '@velkor-desktop/api';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import type { ApiServices } from './ApiServices.ts';

export function createProcess(
  _extension: AnalyzedExtension,
  { exec }: Pick<ApiServices, 'exec'>,
): ProcessNamespace {
  return { exec: (command, args, options) => exec.exec(command, args, options) };
}
