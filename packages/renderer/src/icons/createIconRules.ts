import type { IconDefinition, IconInfo } from '@velkor-desktop/core-api/icon';

/** The style rules that make icons of fonts available by class: "velkor-desktop-icon-" and the icon's id. */
export function createIconRules(icons: readonly IconInfo[]): string {
  const fonts = new Map<string, NonNullable<IconDefinition['font']>>();
  const rules: string[] = [];
  for (const { id, definition } of icons) {
    const { font, fontCharacter } = definition;
    if (!font) continue;
    const family = quote(font.fontId);
    // The first font met under an id is kept, so icons that share a font do not declare it twice.
    fonts.set(font.fontId, fonts.get(font.fontId) ?? font);
    rules.push(
      `.velkor-desktop-icon-${CSS.escape(id)}:before { content: '${fontCharacter}'; font-family: ${family}; }`,
    );
  }
  for (const { fontId, src } of fonts.values()) {
    const sources = src.map(({ browserURL, format }) => `${browserURL} format('${format}')`).join(', ');
    rules.push(`@font-face { src: ${sources}; font-family: ${quote(fontId)}; font-display: block; }`);
  }
  return rules.join('\n');
}

function quote(fontId: string): string {
  return `'${fontId.replaceAll("'", '%27')}'`;
}
