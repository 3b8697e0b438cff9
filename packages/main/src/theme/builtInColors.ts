/*
 * Holds the colour table of the user interface and turns it into one named definition per id, with
 * a value for the light, the dark and the two high-contrast themes. builtInColors calls the
 * families in turn and merges their results into a single record, which it also passes to the next
 * family so that earlier ids can be reused. The button family relies on this and throws when an id
 * it reads is absent, so the order of the families matters. High-contrast gaps are filled and
 * plain strings wrapped as ColorWithAlpha at the end, when the definitions are built.
 */
import { colorPalette } from '@velkor-desktop/core-api/colorPalette';
import { ColorBuilder, type NamedColorDefinition } from './ColorBuilder.ts';
import { ColorWithAlpha } from './ColorWithAlpha.ts';

/**
 * A plain string is a colour with no opacity stated; withAlpha wraps it when the definitions are
 * built. Entries that need an opacity hold a ColorWithAlpha from the start, and that object is
 * passed on as it is.
 */
type Shade = string | ColorWithAlpha;

/** Without a value of its own a high-contrast theme shows the light or the dark one. */
type Values = readonly [light: Shade, dark: Shade, hcLight?: Shade, hcDark?: Shade];
/**
 * Keyed by colour id. The key is any string, so the compiler does not notice a misspelt id or one
 * that two families share.
 */
type Colors = Record<string, Values>;

const { accent1, amber, black, charcoal, dustypurple, fuchsia, gray, green, neutral, purple, red } =
  colorPalette;
/**
 * Black, white and transparent are single strings and go into a tuple directly, while the other
 * palettes are indexed by shade, with higher numbers being darker.
 */
const { sky, slate, stone, transparent, white, yellow } = colorPalette;

/**
 * The value is an opacity as a fraction: 0.04 is a barely visible tint, 0.9 nearly solid.
 */
const alpha = (color: string, value: number) => new ColorWithAlpha(color, value);
/**
 * Fills all four places with the same value, so a ColorWithAlpha given here is one object shared
 * by the four themes. After the fallback is applied, [transparent, transparent] comes to the same
 * result; this form merely spells it out.
 */
const everywhere = (color: Shade): Values => [color, color, color, color];

const accent: Values = [accent1[500], accent1[400], accent1[700], accent1[300]];
/** The accent as text: darker in the light theme, where the plain accent is hard to read. */
const accentText: Values = [accent1[600], accent1[400], accent1[700], accent1[300]];
/** Accent text that must also stand out on the background of a hovered or selected item. */
const emphasis: Values = [accent1[700], accent1[300], accent1[800], accent1[200]];
/**
 * This and the next two are three strengths of text in the plain themes, for example
 * charcoal[900], charcoal[200] and charcoal[100] in the light one. In high contrast they all
 * become plain black or white, so there a difference in strength cannot carry meaning.
 */
const strongText: Values = [charcoal[900], white, black, white];
const text: Values = [charcoal[200], gray[600], black, white];
const quietText: Values = [charcoal[100], gray[700], black, white];
/**
 * Differs from selection in the plain themes only. Both use accent1[200] and accent1[800] in high
 * contrast, so a hovered and a selected item get the same background there.
 */
const hover: Values = [gray[300], charcoal[300], accent1[200], accent1[800]];
const selection: Values = [gray[250], charcoal[500], accent1[200], accent1[800]];

/**
 * The families of built-in colours, in the order in which they are registered. Each is given the colours of the families
 * before it.
 */
const families: Record<string, (earlier: Readonly<Colors>, isWindows: boolean) => Colors> = {
  // Must stay ahead of initButton, which reads the link and the item hover colours from here.
  initDefaults: () => ({
    'default-text': strongText,
    'default-text-link': [accent1[700], accent1[400], accent1[950], accent1[300]],
    'default-item-hover': [
      alpha(accent1[600], 0.1),
      alpha(accent1[200], 0.1),
      alpha(accent1[700], 0.4),
      alpha(accent1[300], 0.3),
    ],
  }),

  // Also has to precede initButton, which takes item-disabled as the text colour of disabled
  // buttons. The opacity rises from 0.4 to 0.9 in high contrast, so that disabled items remain
  // legible there.
  initCommon: () => ({
    'item-disabled': [
      alpha(stone[600], 0.4),
      alpha(stone[300], 0.4),
      alpha(stone[600], 0.9),
      alpha(stone[300], 0.9),
    ],
    'shadow-color': everywhere(alpha(black, 0.1)),
    'shadow-color-strong': everywhere(alpha(black, 0.3)),
  }),

  initNotificationDot: () => ({
    'notification-dot': accent,
  }),

  // The hover background is transparent in all four themes through the fallback, so hovering shows
  // in the icon colour alone: charcoal[200] turns to charcoal[900] in the light theme.
  initGlobalNav: () => ({
    'global-nav-bg': [gray[100], charcoal[600], white, black],
    'global-nav-bg-border': [gray[300], charcoal[500], black, white],
    'global-nav-icon': text,
    'global-nav-icon-hover': strongText,
    'global-nav-icon-hover-bg': [transparent, transparent],
    'global-nav-icon-inset-bg': [gray[300], charcoal[800], white, black],
    'global-nav-icon-selected': [accent1[500], white, white, white],
    'global-nav-icon-selected-bg': selection,
    'global-nav-icon-selected-highlight': accent,
  }),

  // As in the global navigation, hovering changes the text and leaves the background transparent.
  // The selected text names two values only, so high contrast takes over black and white from the
  // light and dark themes.
  initSecondaryNav: () => ({
    'secondary-nav-bg': [gray[100], charcoal[700], white, black],
    'secondary-nav-header-text': strongText,
    'secondary-nav-text': text,
    'secondary-nav-text-hover': strongText,
    'secondary-nav-text-hover-bg': [transparent, transparent],
    'secondary-nav-text-selected': [black, white],
    'secondary-nav-selected-bg': selection,
    'secondary-nav-selected-highlight': [accent1[500], accent1[400], accent1[200], accent1[800]],
    'secondary-nav-expander': text,
  }),

  // The platform affects a single value in the whole table, the dark titlebar-bg. The
  // titlebar-windows ids are registered on every platform, so code that looks them up finds them
  // regardless of the flag.
  initTitlebar: (_earlier, isWindows) => ({
    'titlebar-bg': [gray[50], isWindows ? '#202020' : charcoal[900], white, black],
    'titlebar-text': [accent1[500], white, black, white],
    'titlebar-icon': [accent1[500], white, black, white],
    'titlebar-hover-bg': hover,
    // The system's own colours for the buttons of a window.
    'titlebar-windows-hover-exit-bg': ['#c42b1c', '#c42b1c'],
    'titlebar-windows-hover-exit-text': everywhere(white),
    'titlebar-windows-hover-bg': ['#dfdfdf', '#2d2d2d'],
  }),

  // The carousel cards and the dashboard cards carry the same background and hover values under
  // separate ids; a change to one has to be repeated in the other if they are to stay alike. The
  // carousel's navigation is transparent in high contrast until it is hovered, when it takes
  // accent1[200] or accent1[800].
  initContent: () => ({
    'content-breadcrumb': accent,
    'content-breadcrumb-2': accent,
    'content-header': strongText,
    'content-text': text,
    'content-sub-header': [accent1[600], accent1[400], accent1[700], accent1[500]],
    'content-header-icon': text,
    'content-card-header-text': strongText,
    'content-card-bg': [gray[25], charcoal[800], gray[100], neutral[900]],
    'content-card-hover-bg': [gray[200], charcoal[600], gray[250], neutral[800]],
    'content-card-selected-bg': [accent1[100], charcoal[400], gray[200], charcoal[700]],
    'content-card-text': text,
    'content-card-title': strongText,
    'content-card-light-title': text,
    'content-card-inset-bg': [white, black, gray[100], black],
    'content-card-hover-inset-bg': [gray[75], charcoal[900], gray[200], charcoal[800]],
    'content-bg': [gray[100], charcoal[700], white, black],
    'content-card-icon': accent,
    'content-divider': [gray[700], charcoal[400], black, white],
    'content-card-carousel-card-bg': [gray[25], charcoal[600], accent1[50], neutral[800]],
    'content-card-carousel-card-hover-bg': [gray[200], charcoal[500], accent1[200], accent1[800]],
    'content-dashboard-card-bg': [gray[25], charcoal[600], accent1[50], neutral[800]],
    'content-dashboard-card-hover-bg': [gray[200], charcoal[500], accent1[200], accent1[800]],
    'content-card-carousel-card-header-text': strongText,
    'content-card-carousel-card-text': text,
    'content-card-carousel-nav': [gray[300], gray[800], transparent, transparent],
    'content-card-carousel-hover-nav': [gray[500], gray[600], accent1[200], accent1[800]],
    'content-card-carousel-disabled-nav': [gray[200], charcoal[400], transparent, transparent],
    'content-card-border': [gray[300], charcoal[400], gray[850], gray[300]],
    'content-card-border-selected': accent,
    'content-table-border': [gray[200], charcoal[800], gray[850], gray[300]],
  }),

  // Stripes of a table are a 4% tint of black on light backgrounds and of white on dark ones, so
  // they work on top of whatever background lies beneath instead of replacing it.
  initInvertContent: () => ({
    'invert-content-bg': [gray[25], charcoal[800], white, black],
    'invert-content-header-text': strongText,
    'invert-content-header2-text': strongText,
    'invert-content-card-bg': [gray[100], charcoal[600], gray[100], neutral[900]],
    'invert-content-card-header-text': strongText,
    'invert-content-card-text': text,
    'invert-content-button-active': [accent1[500], accent1[400]],
    'invert-content-button-inactive': [charcoal[50], charcoal[50]],
    'invert-content-info-icon': [accent1[500], accent1[400]],
    'invert-content-divider': [gray[700], charcoal[400], black, white],
    'invert-content-table-row-stripe': [
      alpha(black, 0.04),
      alpha(white, 0.04),
      alpha(black, 0.04),
      alpha(white, 0.04),
    ],
  }),

  initCardContent: () => ({
    'card-bg': [gray[300], charcoal[800], gray[100], gray[900]],
    'card-header-text': strongText,
    'card-text': text,
  }),

  // The field itself is transparent except when focused, so at rest, hovered or disabled it takes
  // on the background of its container. The error text and the error stroke hold equal values and
  // should be changed together to keep matching.
  initInputBox: () => ({
    'input-field-bg': everywhere(transparent),
    'input-field-focused-bg': [gray[100], charcoal[900], white, black],
    'input-field-disabled-bg': everywhere(transparent),
    'input-field-hover-bg': everywhere(transparent),
    'input-field-focused-text': strongText,
    'input-field-error-text': [red[550], red[550], red[700], red[350]],
    'input-field-disabled-text': [gray[700], charcoal[100], gray[900], gray[700]],
    'input-field-hover-text': strongText,
    'input-field-placeholder-text': [charcoal[50], gray[800], charcoal[100], gray[500]],
    'input-field-stroke': [gray[700], charcoal[400], black, white],
    'input-field-hover-stroke': [accent1[500], white, black, white],
    'input-field-stroke-error': [red[550], red[550], red[700], red[350]],
    'input-field-stroke-readonly': [charcoal[100], charcoal[100], charcoal[100], charcoal[50]],
    'input-field-icon': [charcoal[200], gray[700], black, white],
    'input-field-focused-icon': [accent1[500], white, black, white],
    'input-field-disabled-icon': [gray[700], charcoal[100], gray[900], gray[700]],
    'input-field-hover-icon': [accent1[500], white, black, white],
  }),

  // Focus does not alter the colour: each focused id repeats the value of its unfocused partner.
  // With no high-contrast values given, a checked box is accent1[500] in the light high-contrast
  // theme and accent1[400] in the dark one.
  initCheckbox: () => ({
    'input-checkbox-disabled': [gray[350], charcoal[350]],
    'input-checkbox-indeterminate': [accent1[500], accent1[400]],
    'input-checkbox-focused-indeterminate': [accent1[500], accent1[400]],
    'input-checkbox-checked': [accent1[500], accent1[400]],
    'input-checkbox-focused-checked': [accent1[500], accent1[400]],
    'input-checkbox-unchecked': [charcoal[875], gray[275]],
    'input-checkbox-focused-unchecked': [charcoal[875], gray[275]],
  }),

  // Focus changes the background only while the toggle is off; the two ids for the on state hold
  // the same values. The disabled backgrounds are likewise equal for on and off, so colour alone
  // does not tell those two states apart.
  initToggle: () => ({
    'input-toggle-off-bg': [gray[900], gray[900], black, neutral[600]],
    'input-toggle-off-focused-bg': [gray[800], gray[800], charcoal[200], neutral[500]],
    'input-toggle-on-bg': [accent1[500], accent1[400], accent1[700], accent1[400]],
    'input-toggle-on-focused-bg': [accent1[500], accent1[400], accent1[700], accent1[400]],
    'input-toggle-switch': everywhere(white),
    'input-toggle-focused-switch': everywhere(white),
    'input-toggle-on-text': strongText,
    'input-toggle-off-text': text,
    'input-toggle-disabled-text': [charcoal[200], gray[700], black, white],
    'input-toggle-off-disabled-bg': [gray[900], charcoal[900]],
    'input-toggle-on-disabled-bg': [gray[900], charcoal[900]],
    'input-toggle-disabled-switch': [gray[200], gray[200]],
  }),

  initSlider: () => ({
    'input-slider-track-bg': [stone[300], stone[600], stone[300], stone[600]],
  }),

  initTable: () => ({
    'table-header-text': text,
    'table-header-unsorted': [charcoal[300], charcoal[200], black, white],
    'table-body-text': quietText,
    'table-body-text-highlight': strongText,
    'table-body-text-sub-secondary': [accent1[500], accent1[400]],
    'table-body-text-sub-highlight': text,
  }),

  initDetails: () => ({
    'details-body-text': text,
    'details-empty-icon': text,
    'details-empty-header': strongText,
    'details-empty-sub-header': text,
    'details-empty-cmdline-bg': [gray[200], charcoal[900], gray[100], black],
    'details-empty-cmdline-text': strongText,
    'details-bg': [gray[50], charcoal[900], white, black],
    'details-card-bg': [gray[300], charcoal[600], gray[100], gray[900]],
    'details-card-header': strongText,
    'details-card-text': text,
  }),

  // The dark theme highlights a tab with a light gray instead of the accent used by the other
  // three.
  initTab: () => ({
    'tab-text': text,
    'tab-text-highlight': [charcoal[300], white, black, white],
    'tab-highlight': [accent1[500], gray[275], accent1[700], accent1[500]],
    'tab-hover': [gray[350], charcoal[75], accent1[200], accent1[800]],
  }),

  // The shadow has the same value as shadow-color-strong but is built separately, so changing that
  // colour leaves modals as they are.
  initModal: () => ({
    'modal-fade': [white, black],
    'modal-text': text,
    'modal-text-hover': [accent1[500], gray[300], black, white],
    'modal-bg': [gray[50], charcoal[800], white, black],
    'modal-border': [gray[500], charcoal[500], black, white],
    'modal-header-bg': [gray[100], black, white, black],
    'modal-header-text': strongText,
    'modal-header-divider': [accent1[500], accent1[400], black, white],
    'modal-shadow': everywhere(alpha(black, 0.3)),
  }),

  initLink: () => ({
    link: [accent1[600], accent1[400]],
    'link-hover-bg': everywhere(transparent),
  }),

  // The one family that reads earlier colours. It sees what has been merged so far, not its own
  // entries, which are added only after it returns.
  initButton: earlier => {
    const disabled = earlier['item-disabled'];
    const link = earlier['default-text-link'];
    const itemHover = earlier['default-item-hover'];
    // Guards the order of the families. Without it, a missing link would fail as an unexplained
    // TypeError on link[0], and a missing disabled or hover colour only later, when builtInColors
    // unpacks its tuple. The error stops builtInColors altogether, so no partial list is returned.
    if (!disabled || !link || !itemHover) {
      throw new Error(
        'item-disabled, default-text-link and default-item-hover colors must be defined before button colors',
      );
    }
    // Follows the link colour in the light and dark themes but sets its own high-contrast values.
    // In effect only the light high-contrast one differs: accent1[700] here, where the link has
    // accent1[950].
    const linkInPlainThemes: Values = [link[0], link[1], accent1[700], accent1[300]];
    // Several ids are pairs with equal values, such as button-secondary and button-secondary-bg,
    // or button-disabled and button-disabled-bg; keep both in step. In high contrast the fills of
    // primary, secondary and danger buttons stay the same on hover, so there hovering cannot be
    // recognised by the fill.
    return {
      'button-primary-bg': [accent1[500], accent1[500], accent1[600], accent1[600]],
      'button-primary-hover-bg': [accent1[400], accent1[400], accent1[600], accent1[600]],
      'button-primary-border': [transparent, alpha(accent1[300], 0.4), accent1[900], accent1[100]],
      'button-primary-text': everywhere(white),
      'button-secondary': [accent1[100], stone[700], accent1[100], stone[700]],
      'button-secondary-bg': [accent1[100], stone[700], accent1[100], stone[700]],
      'button-secondary-hover': [accent1[50], slate[600], accent1[100], stone[700]],
      'button-secondary-hover-bg': [accent1[50], slate[600], accent1[100], stone[700]],
      'button-secondary-border': [accent1[500], alpha(gray[600], 0.4), accent1[800], stone[300]],
      'button-secondary-text': [accent1[500], gray[200], accent1[950], white],
      'button-text': everywhere(white),
      'button-disabled': [stone[300], stone[700], stone[300], stone[700]],
      'button-disabled-bg': [stone[300], stone[700], stone[300], stone[700]],
      'button-disabled-text': disabled,
      'button-danger-bg': [red[200], red[700], red[200], red[700]],
      'button-danger-border': [red[800], red[550], red[800], red[100]],
      'button-danger-text': [red[800], white, red[950], white],
      'button-danger-hover-text': everywhere(white),
      'button-danger-hover-bg': [red[100], red[600], red[200], red[700]],
      'button-danger-disabled-border': [gray[900], charcoal[50]],
      'button-danger-disabled-text': [gray[900], charcoal[50]],
      'button-danger-disabled-bg': everywhere(transparent),
      'button-tab-border': everywhere(transparent),
      'button-tab-border-selected': linkInPlainThemes,
      'button-tab-hover-border': itemHover,
      'button-tab-text': link,
      'button-tab-text-selected': link,
      'button-close-hover-bg': hover,
      'button-link-bg': everywhere(transparent),
      'button-link-text': link,
      'button-link-hover-bg': itemHover,
      'button-focus-ring': linkInPlainThemes,
      'button-focus-ring-danger': [red[750], red[550], red[950], red[550]],
      ...actionColors('button-icon', 'button-detailed'),
      'button-spinner': [accent1[500], accent1[400]],
      'button-help-link-text': accentText,
    };
  },

  // Shares its values with the icon buttons of initButton through actionColors, so an edit in that
  // function changes both sets. The two prefixes begin alike, yet the ids do not collide:
  // action-button-text and action-button-details-text are separate keys.
  initActionButton: () => ({
    ...actionColors('action-button', 'action-button-details'),
    'action-button-spinner': [accent1[500], accent1[400]],
  }),

  // The background is translucent in the plain themes only. High contrast uses plain white and
  // black, so that what lies behind the tooltip does not reduce the contrast of its text.
  initTooltip: () => ({
    'tooltip-bg': [alpha(neutral[100], 0.9), alpha(neutral[800], 0.8), white, black],
    'tooltip-text': [stone[900], white, black, white],
    'tooltip-border': [gray[500], charcoal[500], black, white],
    'tooltip-inner-border': [alpha(white, 0.33), alpha(white, 0.33), white, white],
    'tooltip-outer-border': [alpha(black, 0.33), alpha(black, 0.8), black, black],
  }),

  // In the plain themes hovering an item changes its text and leaves the background transparent;
  // high contrast fills the background instead. The divider equals dropdown-bg in the plain
  // themes, so on that background it stands out only in high contrast. A disabled item has the
  // background of the dropdown in all four themes.
  initDropdown: () => ({
    'dropdown-bg': [gray[100], charcoal[600], white, black],
    'select-bg': [gray[300], charcoal[800], white, black],
    'dropdown-ring': [accent1[500], accent1[800], black, white],
    'dropdown-hover-ring': [accent1[500], accent1[700], black, white],
    'dropdown-divider': [gray[100], charcoal[600], gray[300], charcoal[400]],
    'dropdown-item-text': text,
    'dropdown-item-hover-bg': [transparent, transparent, accent1[200], accent1[800]],
    'dropdown-item-hover-text': [accent1[600], white, black, white],
    'dropdown-disabled-item-text': [gray[900], gray[900], gray[900], gray[900]],
    'dropdown-disabled-item-bg': [gray[100], charcoal[600], white, black],
    'modal-dropdown-highlight': [accent1[50], accent1[900], accent1[200], accent1[800]],
    'modal-dropdown-text': text,
    'input-select-hover-text': strongText,
    'dropdown-border': [accent1[500], transparent, black, white],
  }),

  // The secondary and tertiary labels swap their two shades between themes: sky[200] behind
  // sky[900] in the light one, sky[900] behind sky[200] in the dark. High contrast inherits these
  // pairs; only label-text sets values of its own.
  initLabel: () => ({
    'label-bg': [gray[250], charcoal[500]],
    'label-text': [charcoal[300], gray[450], black, white],
    'label-primary-bg': [accent1[200], accent1[900]],
    'label-primary-text': [accent1[800], accent1[200]],
    'label-secondary-bg': [sky[200], sky[900]],
    'label-secondary-text': [sky[900], sky[200]],
    'label-tertiary-bg': [green[200], green[900]],
    'label-tertiary-text': [green[900], green[200]],
    'label-quaternary-bg': [yellow[100], yellow[800]],
    'label-quaternary-text': [yellow[900], yellow[400]],
  }),

  // Many statuses share few meanings, so each meaning is named once and reused; editing active,
  // for instance, recolours running, starting and connected together. Only some statuses have a
  // -bg id, so a new status does not get a background by itself.
  initStatusColors: () => {
    // The annotation is needed: without it the array would be inferred as one of any length, which
    // does not fit the tuple that Colors expects. High contrast falls back to green[500] and
    // green[400].
    const active: Values = [green[500], green[400]];
    const failed: Values = [red[600], red[500], red[700], red[500]];
    const attention: Values = [amber[700], amber[500], amber[700], amber[600]];
    const changed: Values = [sky[500], sky[400], sky[600], sky[500]];
    const idle: Values = [charcoal[300], gray[500], black, white];
    // A 20% tint, paler in the light theme and darker in the dark one, inherited by high contrast
    // as well.
    const activeBackground: Values = [alpha(green[200], 0.2), alpha(green[900], 0.2)];
    const idleBackground: Values = [alpha(gray[300], 0.2), alpha(charcoal[500], 0.2)];
    return {
      'status-running': active,
      'status-terminated': failed,
      'status-waiting': attention,
      'status-starting': active,
      'status-stopped': idle,
      'status-exited': idle,
      'status-not-running': idle,
      'status-paused': idle,
      'status-degraded': attention,
      'status-created': changed,
      'status-dead': failed,
      'status-unknown': idle,
      'status-connected': active,
      'status-disconnected': idle,
      'status-updated': changed,
      'status-ready': idle,
      'status-running-bg': activeBackground,
      'status-stopped-bg': idleBackground,
      'status-terminated-bg': [alpha(red[200], 0.2), alpha(red[900], 0.2)],
      'status-starting-bg': activeBackground,
      'status-unknown-bg': idleBackground,
      'status-contrast': everywhere(white),
    };
  },

  // Error text is white except in the dark high-contrast theme, where the background is the
  // lighter red[400] and black reads better. Warnings have a yellow background throughout and
  // therefore black text.
  initStatusBar: () => ({
    'statusbar-bg': [black, black],
    'statusbar-hover-bg': [accent1[500], accent1[500], accent1[700], accent1[600]],
    'statusbar-text': [white, white],
    'statusbar-area-bg': [gray[50], charcoal[900], white, black],
    'statusbar-area-border': [gray[300], charcoal[500], black, white],
    'statusbar-label': [neutral[600], neutral[400], black, white],
    'statusbar-separator': [alpha(black, 0.1), alpha(white, 0.1), black, white],
    'statusbar-error-bg': [red[600], red[700], red[800], red[400]],
    'statusbar-error-color': [white, white, white, black],
    'statusbar-warning-bg': [yellow[500], yellow[500], yellow[500], yellow[400]],
    'statusbar-warning-color': everywhere(black),
  }),

  initOnboarding: () => ({
    'onboarding-active-dot-bg': [accent1[500], accent1[400]],
    'onboarding-active-dot-border': [accent1[500], accent1[400]],
    'onboarding-inactive-dot-bg': everywhere(transparent),
    'onboarding-inactive-dot-border': [gray[700], gray[700]],
    'onboarding-step-completed-text': [white, black, white, black],
  }),

  initStates: () => ({
    'state-success': [green[550], green[350]],
    'state-warning': [yellow[700], yellow[500]],
    'state-error': [red[750], red[550]],
    'state-info': [accent1[500], accent1[400]],
    'severity-low': [gray[500], gray[500]],
    'severity-medium': [gray[800], gray[800]],
  }),

  initFiles: () => ({
    'files-hidden': [red[500], red[500]],
    'files-directory': [sky[500], sky[500]],
    'files-symlink': [sky[300], sky[300]],
    'files-executable': [green[500], green[500]],
  }),

  // High contrast uses the light and dark values unchanged. Selected text swaps the foreground and
  // background of its theme: white on black in the light one, black on white in the dark. Blue and
  // cyan share sky[500], and their bright forms sky[600], so programs that rely on telling these
  // apart cannot do so here.
  initTerminal: () => ({
    'terminal-foreground': [black, white],
    'terminal-background': [white, black],
    'terminal-cursor': [black, white],
    'terminal-selectionBackground': [black, white],
    'terminal-selectionForeground': [white, black],
    'terminal-ansiBlack': [black, black],
    'terminal-ansiRed': [red[500], red[500]],
    'terminal-ansiGreen': [green[500], green[500]],
    'terminal-ansiYellow': [yellow[500], yellow[500]],
    'terminal-ansiBlue': [sky[500], sky[500]],
    'terminal-ansiMagenta': [purple[500], purple[500]],
    'terminal-ansiCyan': [sky[500], sky[500]],
    'terminal-ansiWhite': [white, white],
    'terminal-ansiBrightBlack': [gray[500], gray[500]],
    'terminal-ansiBrightRed': [red[600], red[600]],
    'terminal-ansiBrightGreen': [green[600], green[600]],
    'terminal-ansiBrightYellow': [yellow[600], yellow[600]],
    'terminal-ansiBrightBlue': [sky[600], sky[600]],
    'terminal-ansiBrightMagenta': [purple[600], purple[600]],
    'terminal-ansiBrightCyan': [sky[600], sky[600]],
    'terminal-ansiBrightWhite': [white, white],
  }),

  // The line with hc in its id is transparent in the plain themes and becomes visible, black or
  // white, only in high contrast.
  initProgressBar: () => ({
    'progressBar-bg': [stone[300], stone[600], white, black],
    'progressBar-in-progress-bg': [stone[700], stone[100], black, white],
    'progressBar-in-progress-border': [white, stone[800], white, black],
    'progressBar-hc-line-bg': [transparent, transparent, black, white],
    'progressBar-text': [accent1[500], accent1[400], black, white],
  }),

  initBadge: () => ({
    'badge-bundled-extension-bg': [sky[200], sky[200]],
    'badge-text': [charcoal[800], charcoal[800]],
    'badge-dd-extension-bg': [sky[600], sky[600]],
    'badge-devmode-extension-bg': [dustypurple[600], dustypurple[600]],
    'badge-overrides-extension-bg': [yellow[300], yellow[500]],
    'badge-dd-extension-text': [white, white],
    'badge-sky': [sky[500], sky[500]],
    'badge-purple': [purple[500], purple[400]],
    'badge-fuchsia': [fuchsia[600], fuchsia[600]],
    // Both spellings are ids.
    'badge-fuschia': [fuchsia[600], fuchsia[600]],
    'badge-gray': [gray[600], gray[600]],
  }),

  initProviderInfo: () => ({
    'provider-velkor': [purple[600], purple[600], purple[700], purple[400]],
    'provider-docker': [sky[400], sky[400], sky[600], sky[300]],
    'provider-kubernetes': [sky[600], sky[600], sky[700], sky[400]],
    'provider-unknown': [gray[900], gray[900], black, white],
  }),

  // Text colours follow the brightness of the background: the dark high-contrast theme uses
  // lighter shades such as green[400] and accent1[300], so its text is black where the other
  // themes have white. Changing a background shade means checking the matching -color id too.
  initToast: () => ({
    'toast-success-bg': [green[500], green[600], green[600], green[400]],
    'toast-success-color': [white, white, white, black],
    'toast-success-bar-bg': [green[400], green[500], white, black],
    'toast-error-bg': [red[600], red[700], red[800], red[400]],
    'toast-error-color': [white, white, white, black],
    'toast-error-bar-bg': [red[400], red[500], white, black],
    'toast-warning-bg': [yellow[500], yellow[500], yellow[500], yellow[400]],
    'toast-warning-color': everywhere(black),
    'toast-warning-bar-bg': [yellow[600], yellow[600], black, black],
    'toast-info-bg': [accent1[500], accent1[600], accent1[800], accent1[300]],
    'toast-info-color': [white, white, white, black],
    'toast-info-bar-bg': [accent1[300], accent1[400], white, black],
  }),
};

/** Buttons that are an icon, and the same with their name beside it. */
function actionColors(icon: string, detailed: string): Colors {
  // Both arguments are prefixes of ids: 'button-icon' gives button-icon-text, button-icon-bg and
  // so on. The caller spreads the result into its own family, where an entry written after the
  // spread would replace one with the same id.
  return {
    [`${icon}-text`]: [charcoal[500], gray[400], black, white],
    [`${icon}-bg`]: [gray[400], charcoal[900], accent1[200], accent1[800]],
    [`${icon}-hover-bg`]: everywhere(transparent),
    [`${icon}-hover-text`]: emphasis,
    [`${icon}-primary-text`]: [accent1[500], gray[275], accent1[700], accent1[500]],
    [`${icon}-primary-hover-text`]: [accent1[500], gray[275], accent1[700], accent1[500]],
    [`${icon}-disabled-text`]: everywhere(gray[900]),
    [`${detailed}-text`]: [charcoal[500], gray[400], black, white],
    [`${detailed}-bg`]: [gray[300], charcoal[500], accent1[200], accent1[800]],
    [`${detailed}-hover-text`]: emphasis,
    [`${detailed}-disabled-text`]: everywhere(gray[900]),
    [`${detailed}-disabled-bg`]: everywhere(transparent),
  };
}

/** Every colour of the user interface with its value in each of the built-in themes. */
export function builtInColors(isWindows = false): NamedColorDefinition[] {
  // Created anew for each call, so a call with a different platform flag is not affected by an
  // earlier one.
  const colors: Colors = {};
  // Object.values yields string keys such as these in the order they are written, which is what
  // makes the position of a family in the table its place in the sequence.
  for (const family of Object.values(families)) {
    // The family runs before the merge, so it receives only the entries of its predecessors. An id
    // that occurs again silently takes the later value but keeps its first position in the
    // resulting list.
    Object.assign(colors, family(colors, isWindows));
  }
  // The defaults apply only where a value is undefined, and may refer to light and dark because
  // these are unpacked first. So 'state-error': [red[750], red[550]] ends as red[750], red[550],
  // red[750], red[550], while a tuple of four is used as written.
  return Object.entries(colors).map(([id, [light, dark, hcLight = light, hcDark = dark]]) =>
    new ColorBuilder(id)
      .withLight(withAlpha(light))
      .withDark(withAlpha(dark))
      .withHcLight(withAlpha(hcLight))
      .withHcDark(withAlpha(hcDark))
      .build(),
  );
}

function withAlpha(shade: Shade): ColorWithAlpha {
  // An existing ColorWithAlpha is returned as the same object, which preserves its opacity and
  // means that ids or themes sharing a shade pass one instance to their builders.
  return typeof shade === 'string' ? new ColorWithAlpha(shade) : shade;
}
