/** Where a click opens a menu: at the pointer or, made with the keyboard and so without a position, at the button's corner. */
export function getClickPosition({ clientX, clientY, currentTarget }: MouseEvent): {
  clientX: number;
  clientY: number;
} {
  if (clientX || clientY || !(currentTarget instanceof Element)) return { clientX, clientY };
  const { right, bottom } = currentTarget.getBoundingClientRect();
  return { clientX: right, clientY: bottom };
}
