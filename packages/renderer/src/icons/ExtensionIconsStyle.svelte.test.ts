/*
 * Renders the style component in a browser and reads computed styles, so the test covers what the
 * page applies and not only the text of the rules. The store of icons drives the component, first
 * filled and then emptied.
 */
import '../testing/fakePage.ts';
import type { IconInfo } from '@velkor-desktop/core-api/icon';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import ExtensionIconsStyle from '../extensions/ExtensionIconsStyle.svelte';
import { extensionIconsInfo } from '../extensions/extensionIconsInfo.ts';

test('icons of extensions show by their class, with one font for all that share it', async () => {
  // The apostrophe would end the quoted family name in CSS, so it has to arrive there as %27.
  const font = {
    fontId: "acme.kube-it's.woff2",
    src: [{ location: "/it's.woff2", browserURL: "url('file:///it%27s.woff2')", format: 'woff2' as const }],
  };
  const icon = (id: string, fontCharacter: string): IconInfo => ({ id, definition: { fontCharacter, font } });
  extensionIconsInfo.set([icon('kube', '\\E001'), icon('pod', '\\E002')]);
  const screen = await render(ExtensionIconsStyle);
  const element = document.createElement('i');
  element.className = 'velkor-desktop-icon-pod';
  screen.container.append(element);
  const { content, fontFamily } = getComputedStyle(element, ':before');
  expect([content, fontFamily]).toEqual(['"\ue002"', '"acme.kube-it%27s.woff2"']);
  expect([...document.fonts].filter(({ family }) => family.includes('acme'))).toHaveLength(1);

  // Rules must go with their icons, also after the first rendering.
  extensionIconsInfo.set([]);
  await expect.poll(() => getComputedStyle(element, ':before').content).toBe('none');
});
