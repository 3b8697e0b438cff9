/*
 * Loads the icon font into a real page and checks for some classes of each style that a glyph of
 * the expected size comes from a font that did load.
 */
import '../page.css';
import { Icon } from '@velkor-desktop/ui';
import { beforeAll, expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { loadIconFont } from './loadIconFont.ts';

beforeAll(loadIconFont);

test.each(['fas fa-external-link-alt', 'fa fa-bell', 'far fa-comment', 'fab fa-discord'])(
  '%j draws a glyph, as wide as the class of its owner says',
  async icon => {
    const screen = await render(Icon, { icon, title: 'Glyph', class: 'w-4' });
    const glyph = screen.getByRole('img', { name: 'Glyph' });
    await expect.element(glyph).toHaveStyle({ display: 'inline-block', width: '16px' });
    const { content, fontFamily, fontWeight } = getComputedStyle(glyph.element(), '::before');
    // The computed content has its quotes, so one glyph stands between them and charAt(1) below
    // picks it.
    expect(content).toMatch(/^"."/u);
    const fonts = await document.fonts.load(`${fontWeight} 16px ${fontFamily}`, content.charAt(1));
    expect(fonts.map(({ status }) => status)).toEqual(['loaded']);
  },
);
