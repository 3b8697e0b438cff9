/*
 * Measures the built-in palette: that it is complete and valid, that texts and marks stand out
 * from what is behind them, and that the dark title bar has its fixed value on Windows. Two tables
 * pair the id of a foreground with the ids of its surfaces, separated by blanks. `findFaint` walks
 * through a table in all four themes, takes each ratio from `contrast`, and returns a line for
 * every pair that falls short, so that a failing test names the culprits. A colour that stands in
 * neither table is only checked for being valid CSS.
 */
import { blend, parse, wcagContrast } from 'culori';
import { describe, expect, test } from 'vitest';
import { builtInColors } from './builtInColors.ts';

/**
 * By id, so two definitions with the same id leave only the later one and make the map smaller
 * than the list. All tests but the one on Windows read this map, which is built without an
 * argument.
 */
const colors = new Map(builtInColors().map(color => [color.id, color]));
/**
 * The property names of a definition, not the ids that `ColorRegistry` gives its themes: `hcLight`
 * here is `hc-light` there. `as const` keeps the four literal names, so that `color[theme]` is
 * typed as a string.
 */
const themes = ['light', 'dark', 'hcLight', 'hcDark'] as const;

/** Colours of texts, each with the surfaces that it stands on; `a+b` is the translucent `b` on `a`. */
const texts = {
  'default-text': 'titlebar-bg content-bg details-bg modal-bg',
  'default-text-link':
    'content-bg content-card-bg details-bg modal-bg invert-content-bg invert-content-card-bg',
  'global-nav-icon': 'global-nav-bg global-nav-icon-selected-bg global-nav-icon-inset-bg titlebar-bg',
  'global-nav-icon-hover': 'global-nav-bg',
  'secondary-nav-header-text': 'secondary-nav-bg',
  'secondary-nav-text': 'secondary-nav-bg',
  'secondary-nav-text-hover': 'secondary-nav-bg',
  'secondary-nav-text-selected': 'secondary-nav-selected-bg',
  'titlebar-windows-hover-exit-text': 'titlebar-windows-hover-exit-bg',
  'content-header': 'content-bg invert-content-bg details-bg',
  'content-text': 'content-bg content-card-bg content-card-inset-bg details-bg modal-bg invert-content-bg',
  'content-card-header-text': 'content-card-bg',
  'content-card-text':
    'content-card-bg content-card-selected-bg content-card-inset-bg content-card-hover-inset-bg',
  'content-card-title': 'content-card-bg content-card-selected-bg',
  'content-card-light-title': 'content-card-bg',
  'content-card-carousel-card-header-text':
    'content-card-carousel-card-bg content-card-carousel-card-hover-bg',
  'content-card-carousel-card-text':
    'content-card-carousel-card-bg content-card-carousel-card-hover-bg content-dashboard-card-bg content-dashboard-card-hover-bg',
  'invert-content-header-text': 'invert-content-bg invert-content-card-bg',
  'invert-content-header2-text': 'invert-content-bg',
  'invert-content-card-header-text': 'invert-content-card-bg',
  'invert-content-card-text': 'invert-content-card-bg',
  'card-header-text': 'card-bg',
  'card-text': 'card-bg',
  'input-field-focused-text':
    'input-field-focused-bg content-bg content-card-bg modal-bg invert-content-card-bg',
  'input-field-placeholder-text':
    'input-field-focused-bg content-bg content-card-bg modal-bg invert-content-card-bg',
  'input-toggle-on-text': 'content-bg invert-content-card-bg',
  'input-toggle-off-text': 'content-bg invert-content-card-bg',
  'table-header-text': 'content-bg',
  'table-body-text': 'content-card-bg content-card-hover-bg content-bg details-bg',
  'table-body-text-highlight': 'content-card-bg',
  'table-body-text-sub-highlight': 'content-card-bg',
  'details-body-text': 'details-bg',
  'details-empty-header': 'content-bg details-bg',
  'details-empty-sub-header': 'content-bg details-bg',
  'details-empty-cmdline-text': 'details-empty-cmdline-bg',
  'details-card-header': 'details-card-bg',
  'details-card-text': 'details-card-bg',
  'tab-text': 'content-bg',
  'tab-text-highlight': 'content-bg',
  'modal-text': 'modal-bg',
  'modal-header-text': 'modal-header-bg modal-bg',
  link: 'content-bg content-card-bg details-bg modal-bg invert-content-card-bg',
  'button-danger-text': 'button-danger-bg button-danger-hover-bg',
  'button-help-link-text': 'content-bg',
  'button-icon-text': 'content-card-bg button-icon-bg',
  'button-icon-hover-text': 'content-card-bg button-detailed-bg',
  'button-detailed-text': 'button-detailed-bg',
  'button-detailed-hover-text': 'button-detailed-bg',
  'action-button-text': 'content-card-bg',
  'action-button-hover-text': 'content-card-bg',
  'action-button-details-text': 'action-button-details-bg',
  'action-button-details-hover-text': 'action-button-details-bg',
  'tooltip-text': 'content-bg+tooltip-bg titlebar-bg+tooltip-bg',
  'dropdown-item-text': 'dropdown-bg modal-dropdown-highlight',
  'dropdown-item-hover-text': 'dropdown-bg+dropdown-item-hover-bg',
  'modal-dropdown-text': 'modal-bg modal-dropdown-highlight',
  'input-select-hover-text': 'dropdown-bg select-bg',
  'label-text': 'label-bg',
  'label-primary-text': 'label-primary-bg content-card-bg dropdown-bg modal-dropdown-highlight',
  'label-secondary-text': 'label-secondary-bg',
  'label-tertiary-text': 'label-tertiary-bg',
  'label-quaternary-text': 'label-quaternary-bg',
  'status-terminated': 'content-card-bg',
  'status-waiting': 'content-card-bg content-bg',
  'status-stopped': 'content-card-bg content-bg',
  'statusbar-text': 'statusbar-bg',
  'statusbar-label': 'statusbar-area-bg',
  'statusbar-error-color': 'statusbar-error-bg',
  'statusbar-warning-color': 'statusbar-warning-bg',
  'state-success': 'content-bg content-card-bg details-bg modal-bg',
  'state-warning': 'content-bg content-card-bg details-bg modal-bg',
  'state-error': 'content-bg content-card-bg details-bg modal-bg',
  'terminal-foreground': 'terminal-background',
  'terminal-selectionForeground': 'terminal-selectionBackground',
  'badge-text':
    'badge-bundled-extension-bg badge-devmode-extension-bg badge-overrides-extension-bg badge-gray',
  'badge-dd-extension-text': 'badge-dd-extension-bg',
  'toast-success-color': 'toast-success-bg',
  'toast-error-color': 'toast-error-bg',
  'toast-warning-color': 'toast-warning-bg',
};

/** Icons and marks, and what is written in the accent or on it, or is one colour on light and on dark surfaces. */
const marks = {
  'titlebar-text': 'titlebar-bg titlebar-hover-bg',
  'content-breadcrumb': 'content-bg',
  'content-sub-header': 'content-bg content-card-bg invert-content-card-bg',
  'input-field-error-text': 'content-bg content-card-bg modal-bg invert-content-card-bg',
  'table-body-text-sub-secondary': 'content-card-bg content-bg details-bg',
  'modal-text-hover': 'modal-bg',
  'button-primary-text': 'button-primary-bg button-primary-hover-bg',
  'button-secondary-text': 'button-secondary-bg button-secondary-hover-bg',
  'button-icon-primary-text': 'content-bg details-empty-cmdline-bg',
  'button-focus-ring': 'content-bg content-card-bg modal-bg',
  'button-focus-ring-danger': 'content-bg content-card-bg modal-bg',
  'global-nav-icon-selected-highlight': 'global-nav-bg',
  'input-checkbox-checked': 'content-bg content-card-bg',
  'input-checkbox-unchecked': 'content-bg content-card-bg',
  'input-toggle-switch': 'input-toggle-off-bg input-toggle-on-bg',
  'notification-dot': 'content-bg global-nav-bg',
  'status-running': 'content-card-bg content-bg',
  'status-created': 'content-card-bg content-bg',
  'status-contrast': 'status-running status-starting status-degraded',
  'statusbar-text': 'statusbar-hover-bg',
  'state-info': 'content-bg content-card-bg details-bg modal-bg',
  'severity-medium': 'content-card-bg',
  'files-hidden': 'content-card-bg details-bg',
  'files-directory': 'content-card-bg details-bg',
  'files-symlink': 'content-card-bg details-bg',
  'files-executable': 'content-card-bg details-bg',
  'progressBar-text': 'content-bg',
  'provider-velkor': 'content-card-bg',
  'provider-docker': 'content-card-bg',
  'provider-kubernetes': 'content-card-bg',
  'toast-info-color': 'toast-info-bg',
};

/**
 * The WCAG ratio goes from 1, for two equal colours, to 21, for black and white, and doesn't
 * depend on which of the two is the text. For `content-bg+tooltip-bg` the tooltip's colour is
 * first laid over the content's, and the text is compared with the mixture.
 */
function contrast(text: string, surface: string, theme: (typeof themes)[number]): number {
  const colorOf = (id: string) => {
    // An id that is in a table but not in the palette ends in the error below, so a renamed colour
    // or a slip in a table breaks the test instead of dropping out of it.
    const value = parse(colors.get(id)?.[theme] ?? '');
    if (!value) throw new Error(`${id} has no color in ${theme}`);
    return value;
  };
  // `split` gives at least one part, so the default only serves the type. A surface without a plus
  // sign is the base alone, with no layers.
  const [base = surface, ...layers] = surface.split('+');
  // `blend` takes its colours from the bottom up, so the base has to come first; the other way
  // round, an opaque base would hide the layers.
  return wcagContrast(colorOf(text), blend([colorOf(base), ...layers.map(colorOf)]));
}

/** The pairs that are harder to tell apart than the ratio. */
function findFaint(pairs: Record<string, string>, ratio: number): string[] {
  // Each text is measured on each of its surfaces in each theme: `link` with its five surfaces
  // makes 20 checks. A ratio equal to the limit passes, while NaN is reported, as it fails the
  // comparison. The number in the line is rounded, so 4.496 against 4.5 reads as 4.50.
  return Object.entries(pairs).flatMap(([text, surfaces]) =>
    surfaces.split(' ').flatMap(surface =>
      themes
        .map(theme => ({ theme, value: contrast(text, surface, theme) }))
        .filter(({ value }) => !(value >= ratio))
        .map(({ theme, value }) => `${text} on ${surface} in ${theme}: ${value.toFixed(2)}`),
    ),
  );
}

describe('the built-in colors', () => {
  test('are all there, each with a CSS color in every theme', () => {
    // Has to be changed along with the palette whenever a colour is added or removed.
    expect(colors.size).toBe(334);
    // Collects whole definitions, so that a failure shows the id beside the value that doesn't
    // parse. One bad value in any of the four themes is enough.
    const wrong = [...colors.values()].filter(color => themes.some(theme => !parse(color[theme])));
    expect(wrong).toEqual([]);
  });

  // The ratios are WCAG's (level AA): for texts, and for what is large or no text.
  test('make texts easy to read', () => {
    expect(findFaint(texts, 4.5)).toEqual([]);
  });

  test('make marks easy to see', () => {
    // `statusbar-text` is in both tables: it has to reach 4.5 on `statusbar-bg`, but only 3 on
    // `statusbar-hover-bg`.
    expect(findFaint(marks, 3)).toEqual([]);
  });

  test('fit the title bar to the window buttons of Windows', () => {
    // Builds the list anew for either platform, as the shared map holds one variant only. Just the
    // dark value is looked at.
    const titlebar = (isWindows: boolean) =>
      builtInColors(isWindows).find(({ id }) => id === 'titlebar-bg')?.dark;
    expect(titlebar(true)).toBe('#202020');
    expect(titlebar(false)).not.toBe('#202020');
  });
});
