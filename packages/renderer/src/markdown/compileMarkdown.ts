import { micromark, type Options } from 'micromark';
import { directive, directiveHtml } from 'micromark-extension-directive';
import { gfmTable, gfmTableHtml } from 'micromark-extension-gfm-table';
import { buttonDirective } from './directives/buttonDirective.ts';
import { imageDirective } from './directives/imageDirective.ts';
import { linkDirective } from './directives/linkDirective.ts';
import { warningsDirective } from './directives/warningsDirective.ts';
import { isElementName } from './isElementName.ts';

type HtmlExtension = NonNullable<Options['htmlExtensions']>[number];

const handlers = new Map([
  ['button', buttonDirective],
  ['image', imageDirective],
  ['link', linkDirective],
  ['warnings', warningsDirective],
]);

let source = '';

const directives = directiveHtml({
  '*'(typed) {
    const markup = handlers.get(typed.name)?.({ ...typed, source });
    if (markup === undefined) this.raw(this.encode(source));
    else this.tag(markup);
    return true;
  },
});

const textDirectives: HtmlExtension = {
  ...directives,
  exit: {
    ...directives.exit,
    directiveText(token) {
      source = this.sliceSerialize(token);
      directives.exit?.directiveText?.call(this, token);
    },
  },
};

/** Takes the text's HTML for what it is, but for names in angle brackets, such as those of untagged images. */
const html: HtmlExtension = {
  enter: {
    htmlFlow(token) {
      this.lineEndingIfNeeded();
      this.setData('ignoreEncode', isMarkup(this.sliceSerialize(token)));
    },
    htmlText(token) {
      this.setData('ignoreEncode', isMarkup(this.sliceSerialize(token)));
    },
  },
};

function isMarkup(text: string): boolean {
  const name = /^<\/?([a-z][a-z\d-]*)/i.exec(text)?.[1];
  return name === undefined || isElementName(name);
}

/** The result is as safe as the text: it has to be sanitised. */
export function compileMarkdown(markdown: string): string {
  return micromark(markdown, {
    // Not as blocks: only within a line has a directive a meaning here.
    extensions: [{ text: directive().text }, gfmTable()],
    htmlExtensions: [html, textDirectives, gfmTableHtml()],
    allowDangerousProtocol: true,
  });
}
