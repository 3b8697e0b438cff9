/*
 * Checks which paths ignore patterns leave out, and that matching stays quick for patterns full of
 * wildcards.
 */
import { expect, test } from 'vitest';
import { IgnoreRules } from './IgnoreRules.ts';

function isIgnored(patterns: string, path: string): boolean {
  // Goes down a name at a time, as a walk through folders does: for `a/b/c` the rules met at `a`
  // still hold at `c`.
  const rules = path.split('/').reduce((place, name) => place.enter(name), IgnoreRules.parse(patterns));
  return rules.isIgnored;
}

test.each([
  ['*.log', ['a.log', '.log', 'a.log/inner'], ['dir/a.log', 'a.logs']],
  ['/build/', ['build', 'build/x/y'], ['src/build', 'builds']],
  ['./a/../b//c', ['b/c'], ['a', 'b', 'b/d']],
  ['**/node_modules', ['node_modules', 'a/b/node_modules/c'], ['a/my_node_modules']],
  ['a/**/z', ['a/z', 'a/b/c/z'], ['a', 'a/bz', 'z']],
  ['a/**', ['a/b', 'a/b/c'], ['a', 'ab']],
  ['**.md', ['x.md', 'a/x.md'], ['x.mdx']],
  ['😀*\n\\𠮷', ['😀', '😀.md', '𠮷'], ['😃']],
  ['**/.env\n!examples/', ['.env', 'examples/.env', 'examples/one/.env'], ['examples/one']],
  ['temp?', ['temp1', 'temp😀'], ['temp', 'temp12', 'temp/1']],
  ['[a-c]\\*[^x]', ['b*y'], ['d*y', 'b*x', 'bzy', 'b*/']],
  ['\uFEFF# all but docs\n *  \r\n!docs\ndocs/*.tmp\n#x\n', ['src', 'docs/a.tmp'], ['docs', 'docs/a/b.tmp']],
])('%j names what Docker lets it name', (patterns, ignored, kept) => {
  const paths = [...ignored, ...kept];
  // The filter keeps the order, so one comparison shows that all of `ignored` is left out and none
  // of `kept`.
  expect(paths.filter(path => isIgnored(patterns, path))).toEqual(ignored);
});

test('no pattern takes long', () => {
  const name = 'a'.repeat(200);
  const start = performance.now();
  for (const pattern of [
    `${'*a'.repeat(20)}b`,
    `${'**/*a'.repeat(20)}/b`,
    `${'**a'.repeat(20)}b`,
    `${'*'.repeat(1000)}b`,
  ]) {
    // No name here has the final `b`, so every way to share out the letters fails: trying each in
    // turn would far exceed the second.
    expect(isIgnored(pattern, `${name}/${name}/c`)).toBe(false);
  }
  expect(performance.now() - start).toBeLessThan(1000);
});
