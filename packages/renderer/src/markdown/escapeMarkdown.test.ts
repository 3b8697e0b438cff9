/*
 * Checks that escaped text comes out of the markdown compiler as the characters that went in.
 */
import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';
import { micromark } from 'micromark';
import { expect, test } from 'vitest';

/**
 * The ampersand goes first, or the references written after it would be encoded again.
 */
const encode = (text: string): string =>
  text.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;').replace(/"/g, '&quot;');

test.each([
  '<img src=x onerror=alert(1)>',
  '<https://example.com>',
  '__init__ _a_ *b* **c** `d`',
  '[a](https://example.com) ![b](c)',
  'C:\\new\\*',
  '&lt;b&gt; & &#65; "q"',
])('%s is shown as it is', text => {
  // The word in front keeps the text from beginning a block.
  expect(micromark(`container ${escapeMarkdown(text)}?`)).toBe(`<p>container ${encode(text)}?</p>`);
});

test('usual names stay readable where nobody renders them', () => {
  const name = 'docker.io/library/my_app-web_1:latest';
  expect(escapeMarkdown(name)).toBe(name);
});
