const SVG = 'http://www.w3.org/2000/svg';

/** Whether HTML has an element of the name. */
export function isElementName(name: string): boolean {
  if (name.includes('-')) return false;
  if (!(document.createElement(name) instanceof HTMLUnknownElement)) return true;
  // The browser has a class of its own for every drawing element that it knows.
  return Object.getPrototypeOf(document.createElementNS(SVG, name)) !== SVGElement.prototype;
}
