import type { MenuContribution } from '@velkor-desktop/core-api/menu';
import type { MenuContext } from '@velkor-desktop/core-api/menu-context';

const lastAnswers = new Map<MenuContext, MenuContribution[]>();
const requests = new Map<MenuContext, Promise<MenuContribution[]>>();

/** The last answer, to be shown until the next one comes: otherwise the actions beside would move. */
export function lastContributions(menu: MenuContext): MenuContribution[] {
  return lastAnswers.get(menu) ?? [];
}

/**
 * What extensions add to the actions of a kind of object; nothing when that can't be found out. The rows of a list are
 * drawn together and all ask: one request serves them.
 */
export function getContributions(menu: MenuContext): Promise<MenuContribution[]> {
  let request = requests.get(menu);
  if (!request) {
    request = ask(menu);
    requests.set(menu, request);
  }
  return request;
}

async function ask(menu: MenuContext): Promise<MenuContribution[]> {
  try {
    const contributions = await window.getContributedMenus(menu);
    lastAnswers.set(menu, contributions);
    return contributions;
  } catch (error: unknown) {
    console.error(`Error getting the contributed actions of ${menu}`, error);
    return [];
  } finally {
    requests.delete(menu);
  }
}
