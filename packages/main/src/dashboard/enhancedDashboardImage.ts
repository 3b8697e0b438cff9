/**
 * Draws the preview picture of the enhanced dashboard setting and turns it into a data address, so
 * that no image file has to be loaded. The markup is encoded because the `#` of its colours would
 * otherwise begin a fragment and cut the picture off.
 */
const drawing = `
<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 120" fill="none">
  <rect x="1" y="1" width="318" height="118" rx="8" stroke="#8b8b95" stroke-width="2"/>
  <rect x="16" y="14" width="288" height="24" rx="5" fill="#3fa266" opacity=".25"/>
  <circle cx="30" cy="26" r="5" fill="#3fa266"/>
  <path d="M44 26h96" stroke="#8b8b95" stroke-width="6" stroke-linecap="round"/>
  <path d="M16 50h288v24H16zM16 82h288v24H16z" stroke="#8b8b95" opacity=".5"/>
  <path d="M44 62h70M44 94h54" stroke="#8b8b95" stroke-width="6" stroke-linecap="round" opacity=".35"/>
  <circle cx="30" cy="62" r="5" fill="#3fa266"/>
  <circle cx="30" cy="94" r="5" fill="#d99a2b"/>
  <path d="M220 62h70" stroke="#8b8b95" stroke-width="6" stroke-linecap="round" opacity=".25"/>
  <path d="M220 62h34" stroke="#7c5cd6" stroke-width="6" stroke-linecap="round"/>
</svg>`;

/** A dashboard that shows how two engines are. */
export const enhancedDashboardImage = `data:image/svg+xml,${encodeURIComponent(drawing.trim())}`;
