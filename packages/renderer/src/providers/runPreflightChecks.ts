import type { PreflightCheckResult, PreflightCheckStart } from '@velkor-desktop/core-api/preflight-check';

/** Without a result it still runs. */
export type PreflightCheck = PreflightCheckStart & Partial<PreflightCheckResult>;

type Run = typeof window.runInstallPreflightChecks;

/** Runs a provider's checks and reports them as they go on. Tells whether all has passed, and what was found. */
export async function runPreflightChecks(
  run: Run,
  internalId: string,
  report: (checks: PreflightCheck[]) => void,
): Promise<{ passed: boolean; checks: PreflightCheck[] }> {
  const checks: PreflightCheck[] = [];
  report([]);
  try {
    const passed = await run(internalId, {
      startCheck: check => report([...checks, check]),
      endCheck: check => {
        checks.push(check);
        report([...checks]);
      },
    });
    return { passed, checks };
  } catch (error: unknown) {
    console.error('Error running the preflight checks', error);
    return { passed: false, checks };
  }
}
