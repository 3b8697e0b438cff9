import type { Plugin } from 'vite';

/**
 * A browser compiles most functions when they are first called, while the user waits for a screen. This mark asks for them
 * beforehand, beside the page. The code with which a page begins stays without: it would come later.
 */
const MARK = '//# allFunctionsCalledOnLoad\n';

export function compileAhead(): Plugin {
  return {
    name: 'compile-ahead',
    generateBundle(_options, bundle) {
      for (const chunk of Object.values(bundle)) {
        if (chunk.type === 'chunk' && !chunk.isEntry) chunk.code = MARK + chunk.code;
      }
    },
  };
}
