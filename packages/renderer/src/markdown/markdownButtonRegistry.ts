/*
 * Writes buttons that run a command and show its progress and failure themselves. Each button is
 * registered under an id that is also its element's id, and its error log is an expandable section
 * whose ref is that id. A click leads to runMarkdownButton, which takes the button from idle to
 * running and then back to idle or to failed; show brings the map entry, the log and the element
 * into line at each step.
 */
import {
  expandableRegistry,
  expandableSection,
  setExpandableContent,
  setExpandableToggleVisible,
} from './expandableRegistry.ts';
import { escapeHtml, markup } from './markup.ts';
import { PRIMARY_LOOK } from './primaryLook.ts';
import { spinnerMarkup } from './spinnerMarkup.ts';

interface MarkdownCommand {
  id: string;
  title: string;
}

interface MarkdownButton {
  command: MarkdownCommand;
  disabled: boolean;
}

type ButtonState = 'idle' | 'running' | 'failed';

const PREFIX = 'markdown-button';
const SHAPE = 'max-w-[200px] rounded-md px-4 py-[5px] cursor-pointer';
const NORMAL_LOOK = `${SHAPE} ${PRIMARY_LOOK}`;
const FAILED_LOOK = `${SHAPE} bg-(--kx-button-danger-hover-bg) text-(--kx-button-danger-text)`;

/** Every button of the page's texts that runs a command and says itself how that went. */
export const markdownButtonRegistry = new Map<string, MarkdownButton>();

export function registerMarkdownButton(command: MarkdownCommand): string {
  const id = `${PREFIX}-${markdownButtonRegistry.size + 1}`;
  markdownButtonRegistry.set(id, { command, disabled: false });
  return id;
}

/** Writes a button and the section for its command's error. */
export function commandButtonMarkup(command: MarkdownCommand): string {
  const id = registerMarkdownButton(command);
  const cross = { id: `${id}-failed-icon`, class: 'fas fa-xmark', 'aria-hidden': 'true', hidden: true };
  const button = markup(
    'button',
    { type: 'button', id, title: command.title, class: NORMAL_LOOK },
    `${spinnerMarkup()}${markup('i', cross, '')} ${markup('span', { 'data-label': '' }, escapeHtml(command.title))}`,
  );
  // Hidden until a run fails. The content is a placeholder that the error replaces.
  const errorLog = expandableSection({
    expandedLabel: 'Error Log',
    collapsedLabel: 'Error Log',
    content: { html: 'error', expanded: false },
    ref: id,
    showToggle: false,
  });
  return button + errorLog;
}

export async function runMarkdownButton(id: string): Promise<void> {
  const button = markdownButtonRegistry.get(id);
  // An unknown id is ignored, so buttons from elsewhere can be passed in. A button that is still
  // running doesn't start twice.
  if (!button || button.disabled) return;
  // Sets the disabled flag before the command is awaited, so a second click already meets the
  // check above.
  show(id, button, 'running');
  try {
    await window.executeCommand(button.command.id);
    show(id, button, 'idle');
  } catch (error: unknown) {
    // The log is filled before the failed state makes its toggle visible. The error is escaped
    // because the content is set as HTML.
    for (const log of errorLogsOf(id)) {
      setExpandableContent(
        log,
        markup(
          'div',
          {
            class: 'h-[150px] overflow-auto bg-(--kx-terminal-background) p-1 whitespace-pre',
            tabindex: '0',
          },
          escapeHtml(String(error)),
        ),
      );
    }
    show(id, button, 'failed');
  }
}

function show(id: string, button: MarkdownButton, state: ButtonState): void {
  const isRunning = state === 'running';
  const isFailed = state === 'failed';
  button.disabled = isRunning;
  // Starting again hides the log of an earlier failure; only the failed state shows it.
  for (const log of errorLogsOf(id)) setExpandableToggleVisible(log, isFailed);

  const element = document.getElementById(id);
  if (!(element instanceof HTMLButtonElement)) return;
  element.disabled = isRunning;
  // Replaces the whole class list, so classes added to the element by other code are lost with
  // each change of state.
  element.className = isFailed ? FAILED_LOOK : NORMAL_LOOK;
  const part = (selector: string): HTMLElement | null => element.querySelector<HTMLElement>(selector);
  part('[data-spinner]')?.toggleAttribute('hidden', !isRunning);
  part(`#${id}-failed-icon`)?.toggleAttribute('hidden', !isFailed);
  // A string given to replaceChildren becomes a text node, so the title needs no escaping here.
  part('[data-label]')?.replaceChildren(button.command.title + (isFailed ? ' failed' : ''));
}

function errorLogsOf(button: string): string[] {
  return [...expandableRegistry].filter(([, { ref }]) => ref === button).map(([id]) => id);
}
