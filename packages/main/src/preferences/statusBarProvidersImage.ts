/**
 * Keeps a small SVG drawing as text and exports it as a data URL, so that it needs no file of its
 * own. The encoding matters: an unescaped `#` of a colour would start the URL's fragment and cut
 * the picture off.
 */
const drawing = `
<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 120" fill="none">
  <rect x="1" y="1" width="318" height="118" rx="8" stroke="#8b8b95" stroke-width="2"/>
  <path d="M1 90h318" stroke="#8b8b95" stroke-width="2"/>
  <path d="M20 26h120M20 44h200M20 62h160" stroke="#8b8b95" stroke-width="6" stroke-linecap="round" opacity=".35"/>
  <circle cx="22" cy="105" r="5" fill="#3fa266"/>
  <path d="M36 105h44" stroke="#8b8b95" stroke-width="6" stroke-linecap="round"/>
  <circle cx="106" cy="105" r="5" fill="#d99a2b"/>
  <path d="M120 105h56" stroke="#8b8b95" stroke-width="6" stroke-linecap="round"/>
</svg>`;

/** A window whose status bar shows two providers, one of them starting. */
export const statusBarProvidersImage = `data:image/svg+xml,${encodeURIComponent(drawing.trim())}`;
