/*
 * Tests how the checks wrap one another: a sequence stops at the first failure, a warning changes
 * only its own answer, and a memoized check keeps nothing but success. FailingCheck fails by
 * default, and a test can give its evaluate another answer for one call.
 */
import type { CheckResult } from '@velkor-desktop/api';
import { expect, test, vi } from 'vitest';
import { MemoizedBaseCheck } from './MemoizedBaseCheck.ts';
import { SequenceCheck } from './SequenceCheck.ts';
import { WarningCheck } from './WarningCheck.ts';

const succeeding = { title: 'good', execute: async (): Promise<CheckResult> => ({ successful: true }) };

class FailingCheck extends MemoizedBaseCheck {
  readonly title = 'bad';
  readonly evaluate = vi.fn(async () =>
    this.createFailureResult({ description: 'It is bad', docLinks: { title: 'How', url: 'https://a' } }),
  );
  readonly init = vi.fn(async () => {});

  protected executeImpl(): Promise<CheckResult> {
    return this.evaluate();
  }
}

test('a sequence fails as the first of its checks that does', async () => {
  const failing = new FailingCheck();
  const later = { title: 'later', execute: vi.fn(succeeding.execute) };
  // The single link has become a list on its way through createFailureResult.
  const failure = {
    successful: false,
    description: 'It is bad',
    docLinks: [{ title: 'How', url: 'https://a' }],
  };
  expect(await new SequenceCheck('all', [succeeding, failing, later]).execute()).toEqual(failure);
  expect(later.execute).not.toHaveBeenCalled();
  expect(await new SequenceCheck('all', [succeeding, later]).execute()).toEqual({ successful: true });
});

test('a failure that is a warning in one place still blocks in another', async () => {
  const failing = new FailingCheck();
  const warning = new WarningCheck(new SequenceCheck('all', [failing]));
  // Passed on from the warning through the sequence to the check within.
  await warning.init();
  expect(failing.init).toHaveBeenCalledOnce();
  expect(await warning.execute()).toMatchObject({ successful: false, severity: 'warning' });
  // The warning answered with a copy, so the check itself still fails without a severity.
  expect((await failing.execute()).severity).toBeUndefined();
  expect(await new WarningCheck(succeeding).execute()).toEqual({ successful: true });
});

test('a check is made until it has succeeded', async () => {
  const failing = new FailingCheck();
  // Applies to the first call, whose rejection must not be kept.
  failing.evaluate.mockRejectedValueOnce(new Error('busy'));
  await expect(failing.execute()).rejects.toThrow('busy');
  // Both ask at once and share one evaluation, which makes two in all.
  const failures = await Promise.all([failing.execute(), failing.execute()]);
  expect(failures).toMatchObject([{ description: 'It is bad' }, { description: 'It is bad' }]);
  expect(failing.evaluate).toHaveBeenCalledTimes(2);
  const success: CheckResult = { successful: true };
  // Good for one call only, so the second success can come from nothing but the kept result.
  failing.evaluate.mockResolvedValueOnce(success);
  expect([await failing.execute(), await failing.execute()]).toEqual([success, success]);
});
