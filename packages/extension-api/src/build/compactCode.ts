import type { Plugin } from 'vite';

/** All that doesn't fit into one byte. */
const WIDE = /[^\0-\xff]/g;

/**
 * Node.js keeps the text of the code that it runs: without comments and blanks it is half as long, and without characters that
 * need two bytes it takes half the memory. Names stay, for the stacks of errors.
 */
export function compactCode(): Plugin {
  return {
    name: 'compact-code',
    outputOptions: options => ({
      ...options,
      minify: { compress: false, mangle: false, codegen: { removeWhitespace: true } },
    }),
    generateBundle(_options, bundle) {
      for (const chunk of Object.values(bundle)) {
        if (chunk.type !== 'chunk') continue;
        chunk.code = chunk.code.replace(
          WIDE,
          character => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`,
        );
      }
    },
  };
}
