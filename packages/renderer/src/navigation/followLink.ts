import { router } from './Router.ts';

/** Links to routes lead there: the document's address stays. */
export function followLink(event: MouseEvent): void {
  if (event.defaultPrevented || !(event.target instanceof Element)) return;
  const route = event.target.closest('a')?.getAttribute('href');
  if (!route?.startsWith('/') || route.startsWith('//')) return;
  event.preventDefault();
  router.goto(route);
}
