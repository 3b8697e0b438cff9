/*
 * Runs the onboarding screen in a browser against a fake page that records the commands. The tests
 * play the extension's part by sending changes of the context, and the user's by clicks and keys.
 * They cover steps completed by notes, a failed command with a new try, and skipping one workflow
 * or all. What is checked is the text shown, the calls through the window and the route at the
 * end.
 */
import '../testing/fakePage.ts';
import '../page.css';
import type { OnboardingInfo, OnboardingStep } from '@velkor-desktop/core-api/onboarding';
import { get } from 'svelte/store';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { onboardingList } from '../extensions/onboardingList.ts';
import { router } from '../navigation/Router.ts';
import { page } from '../testing/fakePage.ts';
import OnboardingScreen from './OnboardingScreen.svelte';

function workflow(name: string, steps: OnboardingStep[]): OnboardingInfo {
  return {
    extension: `acme.${name}`,
    name,
    displayName: name,
    icon: '',
    title: `Set up ${name}`,
    removable: true,
    enablement: '',
    steps,
  };
}

/**
 * Sends a value as if the extension `acme.tool` had noted it; the other workflows here don't
 * listen to this prefix.
 */
function note(key: string, value: unknown): void {
  page.send('context-value-updated', { key: `acme.tool.onboarding.${key}`, value });
}

let commands: string[];

beforeEach(() => {
  commands = [];
  page.answer({
    resetOnboarding: async () => {},
    updateStepState: async () => {},
    telemetryTrack: async () => {},
    executeCommand: async command => {
      commands.push(command);
    },
  });
  // Starting away from `/` lets the tests tell by the path that the screen was left.
  router.goto('/global-onboarding');
});

test('what extensions note completes a step once, however often they do', async () => {
  // Noted before the run starts. The reset at the start must remove it, or the step `wait` would
  // be completed at once.
  note('isReady', true);
  onboardingList.set([
    workflow('tool', [
      { id: 'unneeded', title: 'Unneeded', when: 'onboardingContext:isReady && onboardingContext:isOld' },
      { id: 'wait', title: 'Waiting', completionEvents: ['onboardingContext:isReady'] },
      {
        id: 'install',
        title: `Installing \${onboardingContext:version} of \${onContext:none}`,
        command: 'install',
        completionEvents: ['onCommand:other'],
      },
    ]),
  ]);
  const screen = await render(OnboardingScreen, { extensionIds: ['acme.tool'] });
  // What an earlier run has noted doesn't count.
  await expect.element(screen.getByText('Waiting')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Cancel Setup' })).toBeVisible();
  // A step that waits for an event can't be completed by the user, so the button is missing, not
  // merely disabled.
  await expect.element(screen.getByRole('button', { name: 'Next Step' })).not.toBeInTheDocument();
  // `$&` and `$'` mean something in the replacement string of replace; the title has to show them
  // unchanged.
  note('version', "$& $'");
  note('isReady', true);
  // Changes the context again right after the note that completes `wait`. Without the queue of
  // transitions, both changes could complete the step and start `install` twice.
  note('size', 3);
  // `onContext:` isn't the prefix for a workflow's own values, so that mark stays as it is.
  await expect.element(screen.getByText(`Installing $& $' of \${onContext:none}`)).toBeVisible();
  expect(commands).toEqual(['install']);
  // `unneeded` is skipped because `isOld` is never noted. `install` doesn't appear, as it waits
  // for the command `other`, which nobody runs.
  expect(vi.mocked(window.updateStepState).mock.calls).toEqual([
    ['skipped', 'acme.tool', 'unneeded'],
    ['completed', 'acme.tool', 'wait'],
  ]);
});

test('a command that fails leads to the step that says so, from where the set-up can be tried again', async () => {
  page.answer({
    executeCommand: async command => {
      commands.push(command);
      // The first run fails. The second notes `isInstalled` before it ends, so the clause of
      // `failure` no longer holds and `success` comes next.
      if (commands.length === 1) throw new Error('no disk');
      note('isInstalled', true);
    },
  });
  onboardingList.set([
    workflow('tool', [
      { id: 'install', title: 'Installing', command: 'install', completionEvents: ['onCommand:install'] },
      { id: 'failure', title: 'It failed', state: 'failed', when: '!onboardingContext:isInstalled' },
      { id: 'success', title: 'It works', state: 'completed' },
    ]),
  ]);
  const screen = await render(OnboardingScreen, { extensionIds: ['acme.tool'] });
  await expect.element(screen.getByText('It failed')).toBeVisible();
  // The step waits for nothing, so the button is there, but a failed step must not be passed by
  // it.
  await expect.element(screen.getByRole('button', { name: 'Next Step' })).toBeDisabled();
  await screen.getByRole('button', { name: 'Try again' }).click();
  await expect.element(screen.getByText('It works')).toBeVisible();
  await screen.getByRole('button', { name: 'Next Step' }).click();
  await expect.poll(() => get(router).path).toBe('/');
  // No step id in this call: completing `success`, the last step with the state `completed`, also
  // completes the workflow.
  expect(window.updateStepState).toHaveBeenLastCalledWith('completed', 'acme.tool');
  // One report for both tries. The first one's error is kept with the title of its step, even
  // though the second succeeded.
  expect(window.telemetryTrack).toHaveBeenCalledExactlyOnceWith(
    'onboarding',
    expect.objectContaining({ extension: 'acme.tool', skipped: false, errors: ['no disk [Installing]'] }),
  );
});

test('skips one workflow, or all of them once the user has said so', async () => {
  onboardingList.set(
    ['one', 'two'].map(name =>
      workflow(name, [
        { id: 'a', title: `Step of ${name}` },
        { id: 'b', title: 'Later' },
      ]),
    ),
  );
  // The ids come in the opposite order to the list, and the list's order is the one that counts:
  // `one` is shown first.
  const screen = await render(OnboardingScreen, { extensionIds: ['acme.two', 'acme.one'], global: true });
  await expect.element(screen.getByText('Step of one')).toBeVisible();
  // Skips both steps of `one`, not only the one shown, so `two` follows directly.
  await screen.getByRole('link', { name: 'Skip', exact: true }).click();
  await expect.element(screen.getByText('Step of two')).toBeVisible();

  await userEvent.keyboard('{Escape}');
  // A locator searches anew at each use, so it also finds the dialog that the second Escape opens.
  const question = screen.getByRole('dialog', { name: 'Skip Setup Popup' });
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(question).not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await question.getByRole('button', { name: 'Ok' }).click();
  await expect.poll(() => get(router).path).toBe('/');
  // `one` was skipped before, yet skipping all resets it together with `two`.
  expect(window.resetOnboarding).toHaveBeenLastCalledWith(['acme.one', 'acme.two']);
});
