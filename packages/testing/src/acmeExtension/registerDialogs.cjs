/**
 * Registers commands that show pickers, input boxes, messages and progress. Two of them ask first
 * and build a message from the answer, while acme.work starts ten progress tasks side by side.
 */
const { ProgressLocation, commands, window } = require('@velkor-desktop/api');

const TASKS = 10;
const STEPS = 20;

/** One of ten tasks, of which the fourth fails halfway. */
function work(number) {
  const options = { location: ProgressLocation.TASK_WIDGET, title: `Work ${number}` };
  return window.withProgress(options, async progress => {
    for (let step = 1; step <= STEPS; step++) {
      // Higher numbers run slower: task 1 waits 120 ms a step, about 2.4 s in all, and task 10
      // waits 300 ms, about 6 s.
      await new Promise(resolve => setTimeout(resolve, 100 + number * 20));
      // Thrown at step 10 before that step is reported, so task 4 stops at 45 percent.
      if (number === 4 && step === STEPS / 2) throw new Error('The disk of Acme is full: remove some images');
      progress.report({ increment: (100 * step) / STEPS });
    }
  });
}

/** Commands that ask and tell the user something in each way there is. */
exports.registerDialogs = () => [
  commands.registerCommand('acme.pick', async () => {
    const colours = await window.showQuickPick(['Red', 'Green', 'Blue'], {
      title: 'Colours',
      placeHolder: 'Choose some colours',
      canPickMany: true,
    });
    // Choosing nothing gives an empty array and thus 'none'; a dismissed picker gives undefined
    // and no message.
    if (colours) await window.showInformationMessage(`You chose ${colours.join(' and ') || 'none'}`);
  }),
  commands.registerCommand('acme.ask', async () => {
    const name = await window.showInputBox({
      title: 'Name',
      prompt: 'What is your name?',
      validateInput: text => (text.includes(' ') ? 'A name has no spaces' : undefined),
    });
    if (name) await window.showInformationMessage(`Hello ${name}`);
  }),
  commands.registerCommand('acme.warn', () =>
    window.showWarningMessage('Remove localhost:5000/app:v1?', 'Remove', 'Keep'),
  ),
  commands.registerCommand('acme.work', async () => {
    // allSettled keeps the failure of task 4 from rejecting the command.
    await Promise.allSettled(Array.from({ length: TASKS }, (_, index) => work(index + 1)));
  }),
  commands.registerCommand('acme.show', ({ name }) => window.showInformationMessage(`Acme sees ${name}`)),
];
