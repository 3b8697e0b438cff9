/*
 * Keeps the state of sections that open and close in a map, and writes and updates their HTML. A
 * section is registered first and returned as text; once that text is on the page, a change goes
 * into the map entry and then to the elements that carry its id. These are looked up anew each
 * time, so a section that isn't on the page still keeps its state.
 */
import { markup } from './markup.ts';

interface ToggleState {
  /** A class of the icon font. */
  icon: string;
  label: string;
}

/** A section that its toggle opens and closes. */
export interface Expandable {
  /** What the toggle shows while the section is open. */
  toggleExpandedState: ToggleState;
  toggleCollapsedState: ToggleState;
  content: { html: string; expanded: boolean };
  /** The command button that the section belongs to. */
  ref?: string;
  /** Without its toggle, the section is hidden too. */
  showToggle: boolean;
}

interface ExpandableOptions extends Pick<Expandable, 'content' | 'ref' | 'showToggle'> {
  expandedLabel: string;
  collapsedLabel: string;
}

const PREFIX = 'markdown-expandable';

/** Every section that the page's texts have had. */
export const expandableRegistry = new Map<string, Expandable>();

export function registerExpandable({ expandedLabel, collapsedLabel, ...rest }: ExpandableOptions): string {
  // The size serves as the counter: the first id ends in 1, the next in 2. Removing an entry would
  // make a later id collide with one in use.
  const id = `${PREFIX}-${expandableRegistry.size + 1}`;
  expandableRegistry.set(id, {
    ...rest,
    toggleExpandedState: { icon: 'fas fa-chevron-up', label: expandedLabel },
    toggleCollapsedState: { icon: 'fas fa-chevron-down', label: collapsedLabel },
  });
  return id;
}

/** Writes a toggle and its section. */
export function expandableSection(options: ExpandableOptions): string {
  // Has to come before the markup: toggleContent finds the icon and label through the entry with
  // this id.
  const id = registerExpandable(options);
  const { content, showToggle } = options;
  const toggle = markup(
    'button',
    {
      type: 'button',
      'data-expandable': id,
      'aria-expanded': String(content.expanded),
      hidden: !showToggle,
      class:
        'cursor-pointer rounded-sm px-1 text-left text-sm text-(--kx-button-link-text) hover:bg-(--kx-default-item-hover)',
    },
    toggleContent(id),
  );
  // The id is a class here, and findSection looks for it as one.
  const section = markup(
    'div',
    { class: `${id} w-[250px] max-w-full text-sm`, hidden: !(showToggle && content.expanded) },
    content.html,
  );
  return toggle + section;
}

export function toggleExpandable(id: string): void {
  const expandable = expandableRegistry.get(id);
  if (!expandable) return;
  expandable.content.expanded = !expandable.content.expanded;
  refreshExpandable(id);
}

/**
 * Leaves the expanded state alone: a section that was open when its toggle was hidden is open
 * again when the toggle comes back.
 */
export function setExpandableToggleVisible(id: string, isVisible: boolean): void {
  const expandable = expandableRegistry.get(id);
  if (!expandable) return;
  expandable.showToggle = isVisible;
  refreshExpandable(id);
}

export function setExpandableContent(id: string, html: string): void {
  const expandable = expandableRegistry.get(id);
  if (!expandable) return;
  // Stored even if the section isn't on the page; only the element's update depends on finding it.
  expandable.content.html = html;
  const section = findSection(id);
  if (section) section.innerHTML = html;
}

/** Shows the state of the section on the page. */
export function refreshExpandable(id: string): void {
  const expandable = expandableRegistry.get(id);
  if (!expandable) return;
  const { content, showToggle } = expandable;
  const toggle = document.querySelector<HTMLElement>(`[data-expandable="${id}"]`);
  if (toggle) {
    toggle.hidden = !showToggle;
    toggle.ariaExpanded = String(content.expanded);
    toggle.innerHTML = toggleContent(id);
  }
  const section = findSection(id);
  // Both conditions count, as when the section was first written: an expanded section without its
  // toggle stays hidden.
  if (section) section.hidden = !(showToggle && content.expanded);
}

function findSection(id: string): HTMLElement | null {
  return document.querySelector<HTMLElement>(`.${id}`);
}

function toggleContent(id: string): string {
  const expandable = expandableRegistry.get(id);
  if (!expandable) return '';
  const { content, toggleExpandedState, toggleCollapsedState } = expandable;
  const { icon, label } = content.expanded ? toggleExpandedState : toggleCollapsedState;
  return `${markup('i', { class: icon, 'aria-hidden': 'true' }, '')} ${label}`;
}
