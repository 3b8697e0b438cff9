import DOMPurify from 'dompurify';
import { compileMarkdown } from './compileMarkdown.ts';

interface RenderOptions {
  /** The application's own, in addresses of its pages; empty as long as it isn't known. */
  urlProtocol: string;
  /** The text comes from outside: it may neither run commands nor look like a part of the application. */
  isUntrusted: boolean;
}

const TARGETS = /^(?:(?:ftps?|https?|velkor-desktop):|[^a-z]|[a-z+.-]+(?:[^a-z+.:-]|$))/i;

/** With these a text could ask for a password, or put itself above the page, as the application does. */
const FORMS = ['form', 'fieldset', 'input', 'textarea', 'select', 'dialog'];
const POPOVERS = ['popover', 'popovertarget', 'popovertargetaction', 'command', 'commandfor'];

/** With these a text could cover the page, as the application's own classes do, or restyle it. */
const LOOKS = ['class', 'style'];

/** The text as HTML that the page can show, whatever is in it. */
export function renderMarkdown(markdown: string, { urlProtocol, isUntrusted }: RenderOptions): string {
  if (!markdown) return '';
  const html = DOMPurify.sanitize(compileMarkdown(markdown), {
    ALLOWED_URI_REGEXP: TARGETS,
    // A style sheet is for the whole page, whoever has written it.
    FORBID_TAGS: [...FORMS, 'style'],
    FORBID_ATTR: isUntrusted ? [...POPOVERS, ...LOOKS] : POPOVERS,
  });
  const { body } = new DOMParser().parseFromString(html, 'text/html');

  if (isUntrusted) {
    for (const control of body.querySelectorAll('button, [data-command]')) {
      control.replaceWith(...control.childNodes);
    }
  }
  for (const name of ['src', 'href']) {
    for (const element of body.querySelectorAll(`[${name}]`)) addScheme(element, name);
  }
  for (const link of body.querySelectorAll('a')) prepareLink(link, urlProtocol);
  for (const heading of body.querySelectorAll('h1, h2, h3, h4, h5, h6')) {
    if (heading.textContent) heading.id = heading.textContent.toLowerCase().replace(/\s/g, '-');
  }
  return body.innerHTML;
}

/** An address such as `//example.com` leaves its scheme to the page, whose own leads nowhere else. */
function addScheme(element: Element, name: string): void {
  const address = element.getAttribute(name) ?? '';
  const url = URL.parse(address, 'https://page.invalid');
  if (url && url.host !== 'page.invalid' && !URL.canParse(address)) element.setAttribute(name, url.href);
}

function prepareLink(link: HTMLAnchorElement, urlProtocol: string): void {
  const target = link.getAttribute('href');
  if (target?.startsWith('#')) {
    link.removeAttribute('href');
    link.setAttribute('data-kx-jump-in-page', target.slice(1));
  } else if (urlProtocol && target?.startsWith(`${urlProtocol}://`)) {
    link.setAttribute('href', target.replace(`${urlProtocol}://`, '/'));
  }
  // Without an address the browser takes it for text.
  if (!link.hasAttribute('href')) {
    link.role = 'link';
    link.tabIndex = 0;
    link.classList.add('cursor-pointer');
  }
}
