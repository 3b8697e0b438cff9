/*
 * Checks which element gets a tooltip's description, and how an id is put into and taken out of
 * its `aria-describedby`.
 */
import { expect, test } from 'vitest';
import { addAriaDescribedBy, getTooltipAriaTarget, removeAriaDescribedBy } from './tooltipAria.ts';

function createElement(html: string): Element {
  const root = document.createElement('div');
  root.innerHTML = html;
  return root;
}

// Where nothing inside matches, the wrapper itself comes back, and it has no id. A link without an
// address and a tabindex of -1 are passed over.
test.for([
  ['<i>text</i><button id="target"></button>', 'target'],
  ['<button disabled></button>', ''],
  ['<a>no address</a><span tabindex="-1"></span><span id="target" tabindex="0"></span>', 'target'],
  ['<input id="target" type="hidden"><button></button>', 'target'],
  ['', ''],
])('the target in %j is %j', ([html = '', id]) => {
  expect(getTooltipAriaTarget(createElement(html)).id).toBe(id);
});

// `null` stands for a missing attribute: taking out the last id removes it altogether. Ids count
// as whole words, so "err2" stays when "tip" goes.
test.for([
  { from: null, added: 'tip', removed: null },
  { from: 'err', added: 'err tip', removed: 'err' },
  { from: 'err2 tip other', added: 'err2 tip other', removed: 'err2 other' },
  { from: 'tip', added: 'tip', removed: null },
])('edits the descriptions $from', ({ from, added, removed }) => {
  const element = document.createElement('i');
  // Adding and removing each start from the same value, not from each other's result.
  const reset = () =>
    from === null
      ? element.removeAttribute('aria-describedby')
      : element.setAttribute('aria-describedby', from);
  reset();
  addAriaDescribedBy(element, 'tip');
  expect(element.getAttribute('aria-describedby')).toBe(added);
  reset();
  removeAriaDescribedBy(element, 'tip');
  expect(element.getAttribute('aria-describedby')).toBe(removed);
});
