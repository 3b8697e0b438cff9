/**
 * Holds the pictures of the feature cards as SVG shapes and makes a data address from the one that
 * is asked for. The keys are the ids in `exploreFeatureCards`, so a renamed card loses its picture
 * unless its key is renamed too. The entries contain only what goes inside the `svg` element; the
 * frame is shared and added on request.
 */
const drawings: Record<string, string> = {
  'start-a-container': `
    <path d="M96 52l64-26 64 26v56l-64 26-64-26z" fill="#7c5cd6" opacity=".18"/>
    <path d="M96 52l64 26 64-26-64-26zM96 52v56l64 26 64-26V52M160 78v56" stroke="#7c5cd6" stroke-width="4"/>
    <circle cx="224" cy="112" r="22" fill="#3fa266"/>
    <path d="M218 102l16 10-16 10z" fill="#fff"/>`,
  'explore-kubernetes': `
    <path d="M160 80L92 46M160 80l68-34M160 80l-68 40M160 80l68 40" stroke="#8b8b95" stroke-width="4"/>
    <path d="M160 44l31 18v36l-31 18-31-18V62z" fill="#4f7fe0"/>
    <path d="M160 62l15 9v18l-15 9-15-9V71z" stroke="#fff" stroke-width="4"/>
    <g fill="#7c5cd6"><rect x="74" y="30" width="32" height="32" rx="7"/><rect x="214" y="30" width="32" height="32" rx="7"/>
    <rect x="74" y="104" width="32" height="32" rx="7"/><rect x="214" y="104" width="32" height="32" rx="7"/></g>`,
  'install-extensions': `
    <g fill="#7c5cd6"><rect x="100" y="22" width="54" height="54" rx="9"/><rect x="100" y="84" width="54" height="54" rx="9"/>
    <rect x="162" y="84" width="54" height="54" rx="9" opacity=".45"/></g>
    <rect x="178" y="12" width="54" height="54" rx="9" fill="#d99a2b" transform="rotate(12 205 39)"/>
    <path d="M205 28v22M194 39h22" stroke="#fff" stroke-width="5" stroke-linecap="round"/>`,
  'manage-docker': `
    <rect x="64" y="46" width="80" height="68" rx="9" stroke="#8b8b95" stroke-width="4"/>
    <path d="M80 66l12 12-12 12M100 92h22" stroke="#8b8b95" stroke-width="4" stroke-linecap="round"/>
    <path d="M152 80h44" stroke="#3fa266" stroke-width="5" stroke-linecap="round" stroke-dasharray="1 10"/>
    <rect x="204" y="46" width="56" height="68" rx="9" fill="#7c5cd6"/>
    <path d="M218 66h28M218 80h28M218 94h16" stroke="#fff" stroke-width="5" stroke-linecap="round"/>`,
};

/** The address of a feature card's picture, by the card's id. The colours suit light and dark themes. */
export function getExploreFeatureImage(id: string): string | undefined {
  // An id without a drawing gives undefined rather than an empty frame.
  const drawing = drawings[id];
  if (!drawing) return undefined;
  // The shapes are laid out for this 320 by 160 view box. They inherit `fill="none"`, so a path
  // that names only a stroke stays an outline.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 160" fill="none">${drawing}</svg>`;
  // Encoding keeps the `#` of the colours from being read as the start of a fragment.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
