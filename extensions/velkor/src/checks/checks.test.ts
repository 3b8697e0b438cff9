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
  await warning.init();
  expect(failing.init).toHaveBeenCalledOnce();
  expect(await warning.execute()).toMatchObject({ successful: false, severity: 'warning' });
  expect((await failing.execute()).severity).toBeUndefined();
  expect(failing.evaluate).toHaveBeenCalledOnce();
  expect(await new WarningCheck(succeeding).execute()).toEqual({ successful: true });
});

test('a check that breaks off is made again', async () => {
  const failing = new FailingCheck();
  failing.evaluate.mockRejectedValueOnce(new Error('busy'));
  await expect(failing.execute()).rejects.toThrow('busy');
  expect(await failing.execute()).toMatchObject({ description: 'It is bad' });
});
