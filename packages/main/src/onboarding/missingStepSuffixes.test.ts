/*
 * Runs a table of steps through `missingStepSuffixes` and compares the whole list of warnings, so
 * a superfluous warning fails a case just as a missing one does.
 */
import { expect, test } from 'vitest';
import { missingStepSuffixes } from './missingStepSuffixes.ts';

// The row for `create` shows that kinds add up: a component counts as a command, and the failed
// state asks for its own suffix besides.
test.each([
  [{ id: 'startSuccess', state: 'completed' }, []],
  [{ id: 'welcomeView' }, []],
  [
    { id: 'welcome' },
    ["Missing suffix 'View' for the step 'welcome' that is neither a Command, Failure or Success step"],
  ],
  [
    { id: 'installView', command: 'install' },
    ["Missing suffix 'Command' for the step 'installView' that defines a command"],
  ],
  [
    { id: 'create', component: 'createContainerProviderConnection', state: 'failed' },
    [
      "Missing suffix 'Command' for the step 'create' that defines a command",
      "Missing suffix 'Failure' for the step 'create' that has a 'failed' state",
    ],
  ],
  [
    { id: 'done', state: 'completed' },
    ["Missing suffix 'Success' for the step 'done' that has a 'completed' state"],
  ],
] as const)('%j', (step, warnings) => {
  expect(missingStepSuffixes({ title: 'Step', ...step })).toEqual(warnings);
});
