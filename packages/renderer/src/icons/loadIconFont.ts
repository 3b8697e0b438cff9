import iconFont from '@velkor-desktop/ui/iconFont.css?url';

/** Gives the page the glyphs that class texts name: "fas fa-cube". */
export function loadIconFont(): void {
  const link = document.createElement('link');
  link.rel = 'stylesheet';
  link.href = iconFont;
  document.head.append(link);
}
