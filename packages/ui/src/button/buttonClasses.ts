/*
 * Turns the state of a button into one string of Tailwind classes. `buttonClasses` joins the
 * padding, the common classes, the colors from `stateClasses`, the cursor and the corners.
 * `stateClasses` looks for an inactive button first, then for a tab, and then for one of the
 * filled looks. The colors refer to `--kx-` variables, so a theme changes them without a change of
 * classes. Class names have to stay spelled out in full, because Tailwind finds them by searching
 * the source text.
 */
import type { ActionButtonType } from './ActionButtonType.ts';

/**
 * Several flags can be set at once; the order of the checks in the functions below decides which
 * one shows.
 */
export interface ButtonState {
  type: ActionButtonType;
  selected: boolean;
  pressed: boolean;
  disabled: boolean;
  inProgress: boolean;
}

/** Beside a field that takes all the room it gets, a button still holds its text. */
const COMMON =
  'min-h-7 min-w-[calc-size(min-content,max(size,1.75rem))] leading-[15px] select-none transition-[background-color,border-color] duration-100 motion-reduce:transition-none';
const SHADOW = 'shadow-[0_1px_4px_0_var(--kx-shadow-color)]';
/**
 * Leaves out the color of the outline, since `danger` has a ring color of its own.
 */
const RING = 'focus-visible:outline-2 focus-visible:outline-offset-2';
const PRESSED_BORDER = 'border border-(--kx-button-tab-border-selected)';

/**
 * A transparent border takes the same room as a visible one, so a filled button keeps its size
 * when it becomes inactive.
 */
const INACTIVE = 'border border-transparent bg-(--kx-button-disabled-bg) text-(--kx-button-disabled-text)';

/**
 * A button gets `always` and exactly one of `plain` and `pressed`. These two stay apart because
 * both set border and background: if both were present, the order in the style sheet would decide,
 * not the order of the names here.
 */
const FILLED = {
  primary: {
    always: `${SHADOW} ${RING} focus-visible:outline-(--kx-button-focus-ring) text-(--kx-button-primary-text)`,
    plain:
      'border border-(--kx-button-primary-border) bg-(--kx-button-primary-bg) hover:bg-(--kx-button-primary-hover-bg)',
    pressed: `${PRESSED_BORDER} bg-(--kx-button-primary-hover-bg)`,
  },
  secondary: {
    always: `${SHADOW} ${RING} focus-visible:outline-(--kx-button-focus-ring) text-(--kx-button-secondary-text)`,
    plain:
      'border border-(--kx-button-secondary-border) bg-(--kx-button-secondary-bg) hover:bg-(--kx-button-secondary-hover-bg)',
    pressed: `${PRESSED_BORDER} bg-(--kx-button-secondary-hover-bg)`,
  },
  danger: {
    always: `${SHADOW} ${RING} focus-visible:outline-(--kx-button-focus-ring-danger) text-(--kx-button-danger-text)`,
    plain:
      'border border-(--kx-button-danger-border) bg-(--kx-button-danger-bg) hover:bg-(--kx-button-danger-hover-bg)',
    pressed: `${PRESSED_BORDER} bg-(--kx-button-danger-hover-bg)`,
  },
  link: {
    always: `${RING} focus-visible:outline-(--kx-button-focus-ring) text-(--kx-button-link-text)`,
    plain: 'border border-transparent bg-(--kx-button-link-bg) hover:bg-(--kx-button-link-hover-bg)',
    pressed: `${PRESSED_BORDER} bg-(--kx-button-link-hover-bg)`,
  },
};

function isFilled(type: string): type is keyof typeof FILLED {
  // Looks at own keys only, so a name such as `toString`, which every object inherits, is not
  // taken for a type.
  return Object.hasOwn(FILLED, type);
}

function tabClasses({ selected, pressed }: ButtonState): string {
  const text = selected ? 'text-(--kx-button-tab-text-selected)' : 'text-(--kx-button-tab-text)';
  const underline =
    selected || pressed ? 'border-(--kx-button-tab-border-selected)' : 'border-(--kx-button-tab-border)';
  // A selected tab has no hover color, so its underline stays the same under the pointer.
  const hover = selected ? '' : 'hover:border-(--kx-button-tab-hover-border)';
  return `border-b-[3px] ${RING} focus-visible:outline-(--kx-button-focus-ring) ${text} ${underline} ${hover}`;
}

function stateClasses(state: ButtonState): string {
  // Comes before the type is looked at, so an inactive button looks alike for every type, an
  // unknown one included, and no warning is logged for it.
  if (state.disabled || state.inProgress) return INACTIVE;
  if (state.type === 'tab') return tabClasses(state);
  // The declared types leave nothing over at this point, but a value from untyped code can still
  // get here.
  if (!isFilled(state.type)) {
    console.warn(`Unknown button type: ${state.type}, falling back to primary`);
    // The fallback ignores `pressed` and uses the plain look.
    return `${FILLED.primary.always} ${FILLED.primary.plain}`;
  }
  const look = FILLED[state.type];
  return `${look.always} ${state.pressed ? look.pressed : look.plain}`;
}

function cursorClass({ disabled, inProgress }: ButtonState): string {
  if (disabled) return 'cursor-not-allowed';
  return inProgress ? 'cursor-wait' : 'cursor-pointer';
}

/** The style classes of a button's look. `padding` replaces the default padding of the type. */
export function buttonClasses(state: ButtonState, padding?: string): string {
  const isTab = state.type === 'tab';
  // Only null and undefined bring the default padding back; an empty string counts as given and
  // leaves the button without any.
  return [
    padding ?? (isTab ? 'px-4 pb-1' : 'px-4 py-[5px]'),
    COMMON,
    stateClasses(state),
    cursorClass(state),
    isTab ? '' : 'rounded-md',
  ].join(' ');
}
