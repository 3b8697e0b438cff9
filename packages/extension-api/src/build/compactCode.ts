import type { Plugin } from 'vite';
import { compactMap } from './compactMap.ts';
import { escapeNonAscii } from './escapeNonAscii.ts';

/**
 * Node.js keeps the text of the code that it runs: without comments and blanks it is half as long, and as plain ASCII it takes
 * one byte for each character instead of two. Names stay, for the stacks of errors.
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
        const map = bundle[`${chunk.fileName}.map`];
        if (map?.type === 'asset') map.source = compactMap(map.source.toString(), chunk.code);
        chunk.code = escapeNonAscii(chunk.code);
      }
    },
  };
}
