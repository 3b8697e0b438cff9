/*
 * Renders the icon component with each kind of value it accepts and checks the markup and the
 * computed style. What a size or a text means depends on that kind, so the same prop is tried on
 * glyphs, font classes, images and drawings. A title gives the icon its accessible name, and
 * without one it counts as decoration. The dark theme is a class on the document element, which
 * outlives a test and is therefore removed after each.
 */
import '../theme.css';
import { faCube } from '@fortawesome/free-solid-svg-icons';
import { afterEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import ContainerIcon from './ContainerIcon.svelte';
import Icon from './Icon.svelte';

const IMAGE = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';

afterEach(() => document.documentElement.classList.remove('dark'));

test('a glyph follows the text size and colour, and a class of its owner wins over its defaults', async () => {
  const screen = await render(Icon, { icon: faCube, size: '2x', title: 'Cube' });
  const glyph = screen.getByRole('img', { name: 'Cube' });
  // 2x doubles the 16 px text size of the page, which makes 32 px.
  await expect.element(glyph).toHaveStyle({ fontSize: '32px', height: '32px', display: 'inline-block' });
  expect(glyph.element().querySelector('path')?.getAttribute('fill')).toBe('currentColor');

  // h-5 is 1.25rem, so 20 px at a root size of 16 px, and block has to replace the default
  // inline-block.
  await screen.rerender({ icon: faCube, size: undefined, title: 'Cube', class: 'block h-5' });
  await expect.element(glyph).toHaveStyle({ height: '20px', display: 'block' });
});

test.each([IMAGE, 'fas fa-cube', ContainerIcon])('an icon without a title is decoration: %#', async icon => {
  const screen = await render(Icon, { icon });
  // Role queries go by the accessibility tree, so an image element may be present and still not
  // match.
  expect(screen.getByRole('img').all()).toEqual([]);
  await screen.rerender({ icon, title: 'Cube' });
  await expect.element(screen.getByRole('img', { name: 'Cube' })).toBeInTheDocument();
});

test('a glyph without a title, or one that is decoration, is hidden from assistive technology', async () => {
  const screen = await render(Icon, { icon: faCube });
  const glyph = screen.container.querySelector('svg');
  expect(glyph).toHaveAttribute('aria-hidden', 'true');
  // ariaHidden wins over a title, and the title element has to go as well. The svg found before is
  // checked again, so the update must happen in place.
  await screen.rerender({ icon: faCube, title: 'Cube', ariaHidden: true });
  expect(glyph).toHaveAttribute('aria-hidden', 'true');
  expect(glyph?.querySelector('title')).toBeNull();
});

// Some of these sizes suit other kinds of icon, such as pixels for an image, but none is a glyph
// size. Leaving the size out, unlike passing an empty text, still shows the glyph.
test.each([20, '2.2em', 'fa-2x', ''])('a glyph of size %j is not shown', async size => {
  const screen = await render(Icon, { icon: faCube, size });
  expect(screen.container.querySelector('svg')).toBeNull();
});

test.each([
  ['fas fa-cube', 'fas fa-cube fa-2x wide'],
  ['fab fa-discord', 'fab fa-discord fa-2x wide'],
  ['fa fa-bell', 'fa fa-bell fa-2x wide'],
  ['vendor-icon', 'vendor-icon fa-2x wide'],
])('%j is the class of an icon font', async (icon, classes) => {
  const screen = await render(Icon, { icon, size: 'fa-2x', class: 'wide', title: 'Glyph' });
  // Compares the whole attribute, which fixes the order: the icon's classes, then the size, then
  // the owner's class.
  await expect.element(screen.getByRole('img', { name: 'Glyph' })).toHaveAttribute('class', classes);
});

test('any other text is the source of an image', async () => {
  const screen = await render(Icon, { icon: IMAGE, size: 42, title: 'Logo' });
  const image = screen.getByRole('img', { name: 'Logo' });
  await expect.element(image).toHaveAttribute('src', IMAGE);
  await expect.element(image).toHaveStyle({ width: '42px', height: '42px' });
  // The number 42 became 42px above, but the text '42' sets no width on an image. ariaHidden
  // empties the alt text although a title is given.
  await screen.rerender({ icon: IMAGE, size: '42', title: 'Logo', ariaHidden: true });
  const hidden = screen.container.querySelector('img');
  expect(hidden).toHaveAttribute('alt', '');
  expect(hidden).toHaveAttribute('aria-hidden', 'true');
  expect(hidden).not.toHaveAttribute('role');
  expect(hidden?.style.width).toBe('');
});

test('of a themed image the one of the current theme is displayed, whatever the class', async () => {
  // The added # makes the two sources differ while the picture stays the same. The class flex sets
  // a display of its own, which must not bring the hidden image back.
  const screen = await render(Icon, { icon: { light: IMAGE, dark: `${IMAGE}#` }, size: 22, class: 'flex' });
  // Both images stay in the document and the style picks one, so a change of theme shows without a
  // rerender.
  const displayed = () =>
    [...screen.container.querySelectorAll('img')].map(image => getComputedStyle(image).display !== 'none');
  expect(displayed()).toEqual([true, false]);
  document.documentElement.classList.add('dark');
  expect(displayed()).toEqual([false, true]);
});

test('a drawing takes the class and the size, its wrapper the name', async () => {
  const screen = await render(Icon, { icon: ContainerIcon, size: '42', class: 'wide', title: 'Container' });
  const wrapper = screen.getByRole('img', { name: 'Container' });
  await expect.element(wrapper).not.toHaveClass('wide');
  const drawing = wrapper.element().querySelector('svg');
  expect(drawing).toHaveClass('wide');
  // For a drawing the text '42' does count as 42 px, and 2x below comes to 32 px as it does for a
  // glyph.
  expect(drawing?.getBoundingClientRect()).toMatchObject({ width: 42, height: 42 });
  await screen.rerender({ icon: ContainerIcon, size: '2x' });
  expect(drawing?.getBoundingClientRect()).toMatchObject({ width: 32, height: 32 });
});
