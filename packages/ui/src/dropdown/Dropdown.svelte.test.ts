/*
 * Checks the dropdown in a browser: what its trigger shows, how keys and pointer choose an option,
 * when the list opens and closes, and how it behaves in a form, in a dialog and without a trigger.
 * `renderInForm` gives the tests the value that a form would submit. The options are buttons as
 * well, so a search for a button without a name fits a closed list, where the trigger is the only
 * one; with the list open, the tests search by name.
 */
import '../theme.css';
import { createRawSnippet, mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import Input from '../inputs/Input.svelte';
import Modal from '../modal/Modal.svelte';
import Dropdown from './Dropdown.svelte';

const options = [
  { value: 'a', label: 'Always' },
  { value: 'b', label: 'If not present' },
  { value: 'c', label: 'Never' },
];

/** Renders the dropdown inside a form, whose data is what the page would submit. */
async function renderInForm(props: Record<string, unknown>) {
  const form = document.body.appendChild(document.createElement('form'));
  onTestFinished(() => form.remove());
  // Keeps the page from being left by a real submit, and records whether one was tried.
  const submit = vi.fn((event: Event) => event.preventDefault());
  form.addEventListener('submit', submit);
  const screen = await render(Dropdown, { props: { name: 'policy', ...props }, target: form });
  // Reads the form anew at each call and gives null when it has no field of that name.
  return { screen, form, submit, submitted: () => new FormData(form).get('policy') };
}

test('shows the label of its value, the value itself, or the first option', async () => {
  const screen = await render(Dropdown, { value: 'b', options });
  const trigger = screen.getByRole('button');
  await expect.element(trigger).toHaveTextContent('If not present');
  // This value has no option, so it is shown as it is.
  await screen.rerender({ value: 'other' });
  await expect.element(trigger).toHaveTextContent('other');
  await screen.unmount();
  const { screen: unset, submitted } = await renderInForm({ options });
  await expect.element(unset.getByRole('button')).toHaveTextContent('Always');
  // Without a value the first option is not just displayed: the form submits it too.
  expect(submitted()).toBe('a');
});

test('chooses with the keyboard from the entries of its slot', async () => {
  const children = createRawSnippet(() => ({
    render: () => '<optgroup><option value="a">A</option><option value="b">B</option></optgroup>',
  }));
  const onChange = vi.fn();
  const { screen, submit, submitted } = await renderInForm({ value: 'initial value', onChange, children });
  const trigger = screen.getByRole('button', { name: 'initial value' });
  trigger.element().focus();
  // ArrowDown opens the list, PageDown goes to the last of the two entries, and Enter chooses it.
  // The initial value matches neither entry.
  await userEvent.keyboard('{ArrowDown}{PageDown}{Enter}');
  await expect.element(screen.getByRole('button')).toHaveTextContent('B');
  expect(submitted()).toBe('b');

  // The list opens at the chosen option.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(submitted()).toBe('b');
  await userEvent.keyboard('{ArrowDown}{PageUp}{Enter}');
  expect(submitted()).toBe('a');
  // Choosing the option that is already set is reported too, hence `b` twice.
  expect(onChange.mock.calls).toEqual([['b'], ['b'], ['a']]);
  // Enter in a form can submit it; the dropdown has to use the key up while choosing.
  expect(submit).not.toHaveBeenCalled();
});

test('the option to which the keys lead has the focus, so that it is read', async () => {
  const screen = await render(Dropdown, { value: 'a', options });
  const trigger = screen.getByRole('button', { name: 'Always' });
  trigger.element().focus();
  // Enter opens the list at the current value, `Always`, and ArrowDown goes on to the second
  // option.
  await userEvent.keyboard('{Enter}{ArrowDown}');
  await expect.element(screen.getByRole('button', { name: 'If not present' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(trigger).toHaveFocus();
});

test('chooses with the pointer and gives the focus back to the trigger', async () => {
  const onChange = vi.fn();
  const screen = await render(Dropdown, { value: 'a', options, onChange });
  await screen.getByRole('button', { name: 'Always' }).click();
  await screen.getByRole('button', { name: 'Never' }).click();
  // Finding a single button also shows that the list has closed.
  await expect.element(screen.getByRole('button')).toHaveTextContent('Never');
  await expect.element(screen.getByRole('button')).toHaveFocus();
  expect(onChange).toHaveBeenCalledExactlyOnceWith('c');
});

test('keeps Escape from what lies around it only while the list is open', async () => {
  const { screen, form } = await renderInForm({ options });
  const around = vi.fn();
  // Listens on the form, so it hears only keys that the dropdown lets through.
  form.addEventListener('keydown', around);
  const rows = screen.getByRole('button', { name: 'Never' });
  await screen.getByRole('button').click();
  await expect.element(rows).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(rows).not.toBeInTheDocument();
  expect(around).not.toHaveBeenCalled();
  // The list is closed now, so this Escape belongs to whatever lies around, such as a dialog.
  await userEvent.keyboard('{Escape}');
  expect(around).toHaveBeenCalledOnce();
});

test('Enter only closes a list without options', async () => {
  const screen = await render(Dropdown, { value: 'a value' });
  const trigger = screen.getByRole('button');
  await trigger.click();
  await expect.element(trigger).toHaveAttribute('aria-expanded', 'true');
  await userEvent.keyboard('{Enter}');
  await expect.element(trigger).toHaveAttribute('aria-expanded', 'false');
  await expect.element(trigger).toHaveTextContent('a value');
});

test('closes on a click outside, but not on the one by which its owner opens it', async () => {
  const screen = await render(Dropdown, { options });
  const outside = document.body.appendChild(document.createElement('button'));
  onTestFinished(() => outside.remove());
  outside.textContent = 'Outside';
  // Moves the button down, clear of the open list, which could otherwise cover it.
  outside.style.marginTop = '200px';
  // The click that opens the list also lies outside of it, and must not close it again at once.
  outside.onclick = () => screen.rerender({ opened: true });
  const row = screen.getByRole('button', { name: 'Never' });
  await userEvent.click(outside);
  await expect.element(row).toBeVisible();
  // The next click no longer opens anything, so it counts purely as one outside.
  outside.onclick = null;
  await userEvent.click(outside);
  await expect.element(row).not.toBeInTheDocument();
});

test('scrolls the highlighted row into view, and keeps the highlight while rows pass the pointer', async () => {
  // Names are matched by a part of the text; the dot at the end keeps `Row 2.` from also finding
  // `Row 20.`.
  const many = Array.from({ length: 60 }, (_, index) => ({ value: `${index}`, label: `Row ${index}.` }));
  const screen = await render(Dropdown, { options: many });
  await screen.getByRole('button').click();
  await userEvent.hover(screen.getByRole('button', { name: 'Row 2.' }));
  await userEvent.keyboard('{PageDown}{PageDown}{PageDown}');
  // The hover sets the highlight to row 2, and three PageDown keys of 10 rows each lead to 32.
  await expect.element(screen.getByRole('button', { name: 'Row 32.' })).toBeInViewport({ ratio: 1 });
  // Scrolling moves other rows under the resting pointer, for which the browser may send mouse
  // events late. The wait lets them arrive, and Enter then shows whether the highlight stayed on
  // row 32.
  await new Promise(resolve => setTimeout(resolve, 200));
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('button')).toHaveTextContent('Row 32.');
});

test('without a trigger it hands the choice to its owner and changes nothing itself', async () => {
  const onChange = vi.fn();
  const props = { triggerless: true, name: 'policy', options, onChange };
  const { screen, submitted } = await renderInForm(props);
  expect(screen.container.querySelector('button')).toBeNull();
  await screen.rerender({ opened: true });
  await expect.element(screen.getByLabelText('dropdown')).toBeVisible();
  await screen.getByRole('button', { name: 'Never' }).click();
  // The list stays open after a choice, because closing it is up to the owner, who still passes
  // `opened`.
  await expect.element(screen.getByLabelText('dropdown')).toBeVisible();
  expect(onChange).toHaveBeenCalledExactlyOnceWith('c');
  // In this mode there is no form field either, in spite of the `name`.
  expect(submitted()).toBeNull();

  await screen.rerender({ selectOnMouseUp: true });
  await screen.getByRole('button', { name: 'Always' }).click();
  // After the click on `Always`, Enter chooses it again. ArrowUp goes round from the first option
  // to the last, `c`, and ArrowDown goes round to `a`.
  await userEvent.keyboard('{Enter}{ArrowUp}{Enter}{ArrowDown}{Enter}');
  // Leaves out the first call, the `c` from before the rerender.
  expect(onChange.mock.calls.slice(1)).toEqual([['a'], ['a'], ['c'], ['a']]);
});

test('is as high as a text field, and names its label and its value', async () => {
  const label = document.body.appendChild(document.createElement('label'));
  onTestFinished(() => label.remove());
  // Ties the label to the id that the dropdown gets below, so that its text becomes part of the
  // trigger's name.
  label.htmlFor = 'policy';
  label.textContent = 'Pull policy';
  const field = await render(Input, { value: 'text' });
  const screen = await render(Dropdown, { id: 'policy', value: 'c', options });
  await expect.element(screen.getByRole('button')).toHaveAccessibleName('Pull policy Never');
  const [height, fieldHeight] = [screen, field].map(
    ({ container }) => container.firstElementChild?.getBoundingClientRect().height,
  );
  expect(height).toBe(fieldHeight);
});

test('the list of a narrow dropdown shows its options whole', async () => {
  // `w-24` is 6rem, narrower than the longest option needs; the list has to be wider than its
  // trigger.
  const screen = await render(Dropdown, { value: 'Later', options, class: 'w-24' });
  await screen.getByRole('button', { name: 'Later' }).click();
  const { clientWidth, scrollWidth } = screen.getByText('If not present').element();
  // `scrollWidth` would be the larger one if the text were cut off.
  expect(scrollWidth).toBe(clientWidth);
});

test('options that only differ at their ends look different', async () => {
  // Each label has 99 characters, 21 + 9 times 8 + 6, and only the last one differs. At 300 pixels
  // a cut at the end would make both look the same.
  const long = ['a', 'b'].map(end => ({
    value: end,
    label: `registry.example.com/${'company/'.repeat(9)}shop:${end}`,
  }));
  const screen = await render(Dropdown, { options: long });
  const drawTrigger = () => screen.getByRole('button').first().screenshot({ save: false });
  screen.container.style.width = '300px';
  const first = await drawTrigger();
  await screen.rerender({ value: 'b' });
  // Compares the drawn pictures, since the text in the document differs in any case.
  expect(await drawTrigger()).not.toBe(first);
});

test('in a dialog the list is not cut off, closes when the focus moves on, and takes Escape first', async () => {
  const onclose = vi.fn();
  const children = createRawSnippet(() => ({
    // A low box that cuts off what sticks out: the open list is visible in full only if it is
    // drawn free of it.
    render: () => '<div style="height: 40px; overflow: hidden"></div>',
    setup: target => {
      // A raw snippet offers just an element, so the dropdown is mounted by hand and taken down
      // again by the returned function.
      const dropdown = mount(Dropdown, { target, props: { value: 'c', options } });
      target.append(document.createElement('button'));
      return () => void unmount(dropdown);
    },
  }));
  const dialog = (await render(Modal, { onclose, children })).getByRole('dialog');
  const option = dialog.getByRole('button', { name: 'Always' });
  await dialog.getByRole('button', { name: 'Never' }).click();
  await expect.element(option).toBeInViewport({ ratio: 1 });
  await option.hover();

  // The focus moves by script while the pointer still rests on an option, so neither a click nor
  // the pointer can be what closes the list.
  dialog.getByRole('button').last().element().focus();
  await expect.element(option).not.toBeInTheDocument();

  await dialog.getByRole('button', { name: 'Never' }).click();
  await expect.element(option).toBeVisible();
  // The key comes from the body, outside both dropdown and dialog; the open list has to take it
  // even so, before the dialog does.
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  await expect.element(option).not.toBeInTheDocument();
  expect(onclose).not.toHaveBeenCalled();
  // With the list closed, the next Escape reaches the dialog.
  await userEvent.keyboard('{Escape}');
  expect(onclose).toHaveBeenCalledOnce();
});
