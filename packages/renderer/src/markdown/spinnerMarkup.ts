import { markup } from './markup.ts';

/** Clockwise from the top. */
const RAY_OPACITIES = [0.4, 0.08, 0.16, 0.24, 0.32, 0.36, 0.4, 0.4];

/** The spinner of a command button, hidden until the command runs. */
export function spinnerMarkup(size = '1em'): string {
  const rays = RAY_OPACITIES.map(
    (opacity, ray) =>
      `<line x1="32" y1="4" x2="32" y2="16" opacity="${opacity}" transform="rotate(${45 * ray} 32 32)" />`,
  );
  const drawing =
    `<svg width="${size}" height="${size}" viewBox="0 0 64 64" aria-hidden="true" class="motion-safe:animate-[spin_720ms_steps(8)_infinite]">` +
    `<g stroke="currentColor" stroke-width="8" stroke-linecap="round">${rays.join('')}</g></svg>`;
  return markup(
    'span',
    { 'data-spinner': '', role: 'status', 'aria-label': 'Loading', hidden: true },
    drawing,
  );
}
