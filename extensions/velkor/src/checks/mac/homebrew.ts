/*
 * Runs Homebrew's commands for the Mac checks, one to see whether it is there and one to list a
 * formula.
 */
import { process, type RunResult } from '@velkor-desktop/api';
import { askProgram } from '@velkor-desktop/core-api/askProgram';

export const BREW_DOCUMENTATION = {
  title: 'Brew Documentation',
  url: 'https://docs.brew.sh/Manpage#upgrade-options-outdated_formulaoutdated_cask-',
};

export function hasHomebrew(): Promise<boolean> {
  // Every rejection becomes false, so callers need no catch.
  return askProgram(token => process.exec('which', ['brew'], { token })).then(
    () => true,
    () => false,
  );
}

/** Fails when Homebrew hasn't installed the formula. */
export function listFormula(name: string): Promise<RunResult> {
  // Keeps brew from updating itself and sending analytics for a mere question.
  const env = { HOMEBREW_NO_AUTO_UPDATE: '1', HOMEBREW_NO_ANALYTICS: '1' };
  return askProgram(token => process.exec('brew', ['list', '--verbose', name], { env, token }));
}
