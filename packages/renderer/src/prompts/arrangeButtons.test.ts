import { expect, test } from 'vitest';
import { arrangeButtons } from './arrangeButtons.ts';

test.each([
  [{}, 'Dismiss', 'last'],
  [{ buttons: ['Cancel', 'OK'] }, 'Cancel OK', 'last'],
  [{ buttons: ['Yes', 'No', 'Cancel'] }, 'Cancel No Yes', 'last'],
  [{ buttons: ['Keep', 'Hide'] }, 'Hide Keep', 'last'],
  [{ buttons: ['Delete', 'Cancel'], type: 'danger' }, 'Cancel Delete', 'first'],
  [{ buttons: ['Delete', 'Keep'], type: 'danger' }, 'Keep Delete', 'none'],
  [{ buttons: ['Yes', 'No'], cancelId: 1 }, 'No Yes', 'last'],
  [{ buttons: ['Yes', 'No', 'Later'], defaultId: 2 }, 'Yes No Later', 'last'],
  [{ buttons: ['Yes', 'No', 'Cancel'], defaultId: 2 }, 'Cancel Yes No', 'first'],
  [{ buttons: ['Yes', 'Cancel'], defaultId: -1 }, 'Cancel Yes', 'first'],
  [{ buttons: ['Yes', 'No'], defaultId: -1 }, 'Yes No', 'none'],
  [{ buttons: ['Yes', 'No'], defaultId: 2 }, 'No Yes', 'last'],
  [{ buttons: ['Yes', 'No'], cancelId: 7 }, 'No Yes', 'last'],
])('%o reads "%s" with the focus on %s', (request, order, focus) => {
  const { buttons, initialFocus } = arrangeButtons(request);
  expect(buttons.map(({ button }) => button).join(' ')).toBe(order);
  expect(initialFocus).toBe(focus);
});
