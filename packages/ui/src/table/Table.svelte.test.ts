/*
 * Renders the table in a browser and checks it from outside, through roles, accessible names,
 * focus, clicks and measured positions. Most tests pass through `show`, then hand over new data
 * with `rerender` and look at what has become of the rows. The table writes `selected` into the
 * objects it is given and remembers folded rows and heights in two module-level maps, so the tests
 * take fresh objects where flags matter and the maps are cleared after each test. Tests about
 * timing stop the clock and move it themselves, while those about long lists wait for real frames,
 * because drawing and measuring take place there.
 */
import '../theme.css';
import { stopClock } from '@velkor-desktop/testing/stopClock';
import { createRawSnippet, flushSync, mount, unmount } from 'svelte';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import RowActions from '../../gallery/RowActions.svelte';
import DropDownMenuItems from '../dropdownMenu/DropDownMenuItems.svelte';
import Modal from '../modal/Modal.svelte';
import { Column } from './Column.svelte.ts';
import DurationColumn from './DurationColumn.svelte';
import { Row, type RowInformation } from './Row.ts';
import SimpleColumn from './SimpleColumn.svelte';
import Table from './Table.svelte';
import { collapsedStateMap, extraHeightsMap } from './tablePersistence.svelte.ts';

/**
 * `selected` is also written by the table, so a test can read the result of a click from its own
 * data. `friends` supplies the child rows, but only where the row information names it in
 * `children`.
 */
interface Person {
  name: string;
  id: number;
  age: number;
  hobby?: string;
  seen?: Date;
  selected?: boolean;
  friends?: Person[];
}

const HOUR = 3_600_000;

/**
 * Shared by most tests, since the columns hold no data of their own. Id, Name and Age can be
 * sorted; Hobby and Seen have no comparator. Age starts descending, so its first click puts the
 * oldest on top, and Hobby is the column whose cells take no row clicks.
 */
const columns = [
  new Column<Person, string>('Id', {
    align: 'right',
    renderer: SimpleColumn,
    renderMapping: person => `#${person.id}`,
    comparator: (first, second) => first.id - second.id,
  }),
  new Column<Person, string>('Name', {
    width: '3fr',
    renderer: SimpleColumn,
    renderMapping: person => person.name,
    comparator: (first, second) => first.name.localeCompare(second.name),
  }),
  new Column<Person, string>('Age', {
    renderer: SimpleColumn,
    renderMapping: person => `${person.age} years`,
    comparator: (first, second) => first.age - second.age,
    initialOrder: 'descending',
    overflow: true,
  }),
  new Column<Person, string>('Hobby', {
    renderer: SimpleColumn,
    renderMapping: person => person.hobby ?? '',
    excludeFromRowClick: true,
  }),
  new Column<Person, Date | undefined>('Seen', {
    renderer: DurationColumn,
    renderMapping: person => person.seen,
  }),
];

/**
 * Makes new objects at each call, so that a flag set in one test doesn't reach the next. The ages
 * 57, 27 and 43 and the names give orders that differ from that of the ids, so a sort by the wrong
 * column shows.
 */
function createPeople(): Person[] {
  return [
    { id: 1, name: 'John', age: 57, hobby: 'Chess' },
    { id: 2, name: 'Henry', age: 27 },
    { id: 3, name: 'Charlie', age: 43, seen: new Date(Date.now() - HOUR) },
  ];
}

/**
 * What a test may change about the table. `kind` is more than a label: it also tells apart what is
 * remembered about folded rows and heights, so two tables of the same kind share that.
 */
interface Options {
  data?: Person[];
  filter?: string;
  row?: RowInformation<Person>;
  collapsed?: string[];
  kind?: string;
  selectedItemsNumber?: number;
  key?: (person: Person) => string;
}

/**
 * Wraps the plain row information in a `Row` and sorts by Id unless told otherwise. `others` is
 * spread last and reaches the table as it is, so an option that a test leaves out is not passed at
 * all.
 */
const show = ({ data = createPeople(), row = {}, kind = 'people', ...others }: Options = {}) =>
  render(Table<Person>, { kind, columns, data, row: new Row(row), defaultSortColumn: 'Id', ...others });

/**
 * Leaves out the header, which is a row, too. The names come in document order, and only drawn
 * rows are in the document: for a long table this is a small part of the data.
 */
const getRowNames = () =>
  page
    .getByRole('row')
    .elements()
    .slice(1)
    .map(row => row.getAttribute('aria-label'));
const header = (name: string) => page.getByRole('columnheader', { name, exact: true });
/**
 * Exact, because names contain one another here: "Henry" is also in "Henry's friend", and "Person
 * 30" in "Person 300".
 */
const row = (name: string) => page.getByRole('row', { name, exact: true });
const checkbox = (name: string) => row(name).getByRole('checkbox');

// Both maps outlive the table that filled them. Without this, a row folded in one test would start
// folded in the next one that shows the same kind.
afterEach(() => {
  collapsedStateMap.clear();
  extraHeightsMap.clear();
});

/** With a stopped clock. */
const rest = (time: number): void => void vi.advanceTimersByTime(time);

test('lays all rows out on the same columns', async () => {
  await show({ row: { selectable: () => true } });
  await expect.element(page.getByRole('table', { name: 'people' })).toBeVisible();
  // Five columns are configured; the checkboxes and one more column come from the table itself.
  expect(page.getByRole('columnheader').elements()).toHaveLength(7);
  expect(row('John').getByRole('cell').elements()).toHaveLength(7);
  expect(page.getByRole('rowgroup').elements()).toHaveLength(2);
  // Compares each cell with the header at the same position, without tolerance: rows that sized
  // their columns by their own content would differ in `left` or `width`.
  for (const [position, cell] of row('John').getByRole('cell').elements().entries()) {
    const { left, width } = cell.getBoundingClientRect();
    const headerBox = page.getByRole('columnheader').elements()[position]?.getBoundingClientRect();
    expect(headerBox).toMatchObject({ left, width });
  }
  // `textContent` joins the cells without spaces. Charlie has no hobby, so the duration follows
  // directly after the age.
  await expect.element(row('Charlie')).toHaveTextContent('#3Charlie43 years1 hour');
});

test('says of which row a control is, unless its own text does', async () => {
  const henry = { id: 2, name: 'Henry', age: 6 };
  const listWith = (...friends: Person[]) => [{ id: 1, name: 'John', age: 5, friends }];
  const screen = await show({
    row: { selectable: () => true, children: ({ friends = [] }) => friends },
    data: listWith(henry),
  });
  const expectDescriptions = async (...names: string[]): Promise<void> => {
    for (const name of names) {
      checkbox(name).element().focus();
      await expect.element(checkbox(name)).toHaveAccessibleDescription(name);
    }
  };
  // John is visited twice, to see that the description returns when the focus does.
  await expectDescriptions('John', 'Henry', 'John');
  // Anna takes the place that Henry had among the children, so a description bound to the position
  // instead of the row would now name the wrong person.
  await screen.rerender({ data: listWith({ id: 0, name: 'Anna', age: 7 }, henry) });
  await expectDescriptions('Anna', 'Henry');
});

test('is hidden without data', async () => {
  await show({ data: [] });
  await expect.element(page.getByRole('table')).not.toBeInTheDocument();
});

test('leaves out columns only as long as there is no room for them, the telling ones last', async () => {
  const screen = await render(Table<Person>, {
    ...{ kind: 'people', data: createPeople(), row: new Row<Person>({}) },
    columns: [
      new Column<Person>('Status', { width: '70px', givesWay: 1 }),
      new Column<Person>('Name', { width: 'minmax(3rem, 1fr)' }),
      new Column<Person>('Type', { width: '100px', givesWay: 2 }),
      new Column<Person>('Hobby', { width: '40px', givesWay: Infinity }),
      new Column<Person>('Age', { width: '6rem', givesWay: 4 }),
      new Column<Person>('Size', { givesWay: 4 }),
      new Column<Person>('Actions', { width: '50px' }),
    ],
  });
  // Header cells without text, which belong to the table's own columns, are dropped, so that only
  // configured titles are compared.
  const titles = (): (string | null)[] =>
    screen
      .getByRole('columnheader')
      .elements()
      .map(({ textContent }) => textContent?.trim() ?? null)
      .filter(Boolean);
  // The root element outlives the test, and a changed font size would alter the measures of those
  // that follow.
  onTestFinished(() => document.documentElement.removeAttribute('style'));
  // The highest `givesWay` goes first: Hobby, then of the two with 4 the right one, Size, then
  // Age, Type and Status. Name and Actions have none and stay. The second 560 checks that columns
  // return. With letters of 24px, Age needs 6 × 24 = 144px instead of 96px and Name at least 72px
  // instead of 48px, so Age has no room at 485px although it had at 480px.
  for (const [width, shown, letters = ''] of [
    [960, 'Status Name Type Hobby Age Size Actions'],
    [560, 'Status Name Type Age Size Actions'],
    [480, 'Status Name Type Age Actions'],
    [360, 'Status Name Type Actions'],
    [300, 'Status Name Actions'],
    [180, 'Name Actions'],
    [560, 'Status Name Type Age Size Actions'],
    [485, 'Status Name Type Actions', '24px'],
  ] as const) {
    document.documentElement.style.fontSize = letters;
    screen.container.style.width = `${width}px`;
    // Polled, as the table learns of its new width only after the browser has laid it out.
    await expect.poll(() => titles().join(' ')).toBe(shown);
    const table = screen.getByRole('table').element();
    // Equal widths mean that nothing sticks out: the columns left really fit, not just the
    // expected titles.
    expect(table.scrollWidth).toBe(table.clientWidth);
  }
});

test('keeps the other cells when a column gives way, with what was opened or focused there', async () => {
  const screen = await render(Table<Person>, {
    ...{ kind: 'people', data: createPeople(), row: new Row<Person>({}) },
    columns: [
      new Column<Person>('Name', { width: 'minmax(3rem, 1fr)' }),
      new Column<Person>('Age', { width: '200px', givesWay: 1 }),
      new Column<Person>('Actions', { width: '100px', renderer: RowActions }),
    ],
  });
  // The three columns need at least 48 + 200 + 100 = 348px. They fit into 600px, but not into
  // 250px, where Age has to go.
  screen.container.style.width = '600px';
  await expect.element(header('Age')).toBeVisible();
  // Actions stands to the right of Age, so its cell moves up by one position. Cells matched by
  // position would be made anew, and the focused button would be lost with them.
  const menu = row('Henry').getByRole('button', { name: 'kebab menu' });
  menu.element().focus();
  screen.container.style.width = '250px';
  await expect.element(header('Age')).not.toBeInTheDocument();
  await expect.element(menu).toHaveFocus();
});

describe('sorting', () => {
  test('follows clicks on the headers, and new data', async () => {
    const screen = await show();
    expect(getRowNames()).toEqual(['John', 'Henry', 'Charlie']);
    await header('Age').click();
    expect(getRowNames()).toEqual(['John', 'Charlie', 'Henry']);
    await header('Age').click();
    expect(getRowNames()).toEqual(['Henry', 'Charlie', 'John']);
    // Hobby has no comparator, so the click must leave the order by age as it is.
    await header('Hobby').click();
    expect(getRowNames()).toEqual(['Henry', 'Charlie', 'John']);
    await header('Name').click();
    expect(getRowNames()).toEqual(['Charlie', 'Henry', 'John']);

    // New objects in the order of the ids: the sorting by name chosen before has to be applied to
    // them as well.
    const data = createPeople().map(person => ({ ...person, hobby: `${person.name} sails` }));
    await screen.rerender({ data });
    expect(getRowNames()).toEqual(['Charlie', 'Henry', 'John']);
    await expect.element(row('Henry').getByText('Henry sails')).toBeVisible();
  });

  test('works from the keyboard, and tells its direction', async () => {
    await show();
    await userEvent.tab();
    await expect.element(header('Id')).toHaveFocus();
    await expect.element(header('Id')).toHaveAttribute('aria-sort', 'ascending');
    await userEvent.keyboard(' ');
    expect(getRowNames()).toEqual(['Charlie', 'Henry', 'John']);
    await expect.element(header('Id')).toHaveAttribute('aria-sort', 'descending');
    // From Id, two steps lead over Name to Age, where Enter sorts with the column's own initial
    // order, descending. `aria-sort` moves along and is removed from Id.
    await userEvent.keyboard('{Tab}{Tab}{Enter}');
    expect(getRowNames()).toEqual(['John', 'Charlie', 'Henry']);
    await expect.element(header('Id')).not.toHaveAttribute('aria-sort');
  });

  // With equal ages the comparator gives 0 throughout. Turning the ascending list round for the
  // descending order would put Charlie first; only a stable sort with a reversed comparison leaves
  // John there.
  test('leaves equal rows in the order of the data, in both directions', async () => {
    const data = createPeople().map(person => ({ ...person, age: 40 }));
    await show({ data });
    await header('Age').click();
    expect(getRowNames()).toEqual(['John', 'Henry', 'Charlie']);
    await header('Age').click();
    expect(getRowNames()).toEqual(['John', 'Henry', 'Charlie']);
  });

  test('shows new values of the same objects', async () => {
    const data = createPeople();
    const screen = await show({ data });
    // The objects stay the same and only the array is new, so a table that compared objects by
    // identity would see no change and go on showing the old hobbies.
    for (const person of data) person.hobby = 'Sailing';
    await screen.rerender({ data: [...data] });
    await expect.element(row('John').getByText('Sailing')).toBeVisible();
  });
});

describe('selection', () => {
  // Makes Old child (60) and Old parent (80) unselectable, which gives both mixtures: a selectable
  // parent with a disabled child, and a disabled parent with a selectable child.
  const selectable = (person: Person) => person.age < 50;
  const children = (person: Person) => person.friends;

  // Without an argument the flags are undefined, which leaves the choice to the table; true or
  // false is the owner's own word and takes precedence.
  function createFamilies(selected?: boolean): Person[] {
    return [
      {
        id: 1,
        name: 'Parent',
        age: 40,
        selected,
        friends: [
          { id: 11, name: 'Child', age: 10, selected },
          { id: 12, name: 'Old child', age: 60, selected },
        ],
      },
      {
        id: 2,
        name: 'Old parent',
        age: 80,
        selected,
        friends: [{ id: 21, name: 'Late child', age: 30, selected }],
      },
    ];
  }
  // Lists each parent before its children in the order of the data, not of the clicks, and the
  // expected names are written in that order.
  const getSelected = (families: Person[]) =>
    families
      .flatMap(family => [family, ...(family.friends ?? [])])
      .filter(person => person.selected)
      .map(person => person.name);

  test('toggles everything that is selectable, and nothing else', async () => {
    const data = createFamilies();
    await show({ data, row: { selectable, children } });
    await expect.element(checkbox('Old child')).toBeDisabled();
    const all = page.getByRole('checkbox', { name: 'Toggle all' });
    await all.click();
    expect(getSelected(data)).toEqual(['Parent', 'Child', 'Late child']);
    await expect.element(all).toBeChecked();

    // With one selectable row missing, the box for all is unchecked, so its next click completes
    // the selection, and only the one after that clears it.
    await checkbox('Late child').click();
    expect(getSelected(data)).toEqual(['Parent', 'Child']);
    await expect.element(all).not.toBeChecked();
    await all.click();
    expect(getSelected(data)).toEqual(['Parent', 'Child', 'Late child']);
    await all.click();
    expect(getSelected(data)).toEqual([]);
  });

  test('takes all children along with their parent, but no parent with its child', async () => {
    const data = createFamilies();
    await show({ data, row: { selectable, children } });
    await checkbox('Parent').click();
    // Old child is taken along although its own checkbox is disabled. That differs from "Toggle
    // all", which leaves it out even while its parent is selected.
    expect(getSelected(data)).toEqual(['Parent', 'Child', 'Old child']);
    await checkbox('Parent').click();
    expect(getSelected(data)).toEqual([]);
    await checkbox('Child').click();
    expect(getSelected(data)).toEqual(['Child']);
    await expect.element(checkbox('Parent')).not.toBeChecked();
  });

  test('follows the flags of new data and tells the owner their number', async () => {
    const row = new Row<Person>({ selectable, children });
    // Raw state, so that the table gets the plain objects and not proxies of them; only assigning
    // a whole new array counts as a change.
    let data = $state.raw(createFamilies(true));
    let count = $state<number>();
    await render(Table<Person>, {
      kind: 'people',
      columns,
      row,
      // Getters and a setter stand in for a binding: the table reads the current value at each
      // access and reports its number back through the setter.
      get data() {
        return data;
      },
      get selectedItemsNumber() {
        return count;
      },
      set selectedItemsNumber(value) {
        count = value;
      },
    });
    // Five objects carry the flag, but only Parent, Child and Late child are selectable and
    // counted. Old parent still appears checked, as its flag says.
    expect(count).toBe(3);
    await expect.element(checkbox('Old parent')).toBeChecked();
    // These objects have no flags of their own, so the former selection is carried over to them
    // and the number remains 3.
    data = createFamilies();
    flushSync();
    expect(count).toBe(3);
    // Only the first family is left, and with it Parent and Child: 2. The explicit false values
    // that follow then override what was remembered, which gives 0.
    data = data.slice(0, 1);
    await expect.element(checkbox('Old parent')).not.toBeInTheDocument();
    expect(count).toBe(2);
    data = createFamilies(false);
    await expect.element(checkbox('Old parent')).not.toBeChecked();
    expect(count).toBe(0);
  });
});

// `load` makes all objects anew and rotates the ages: at turn 1 Finn goes from 5 to 0 while the
// others grow by one. So neither object identity nor position can tell which row is which; only
// the key can, and for children only together with that of their parent.
describe('rows stay when every load brings new objects', () => {
  const NAMES = ['Ada', 'Ben', 'Cleo', 'Dan', 'Eve', 'Finn'];
  const key = (person: Person) => `${person.id}`;
  const onClick = vi.fn();
  const rowInformation = {
    selectable: () => true,
    children: (person: Person) => person.friends,
    onClick,
  };
  const actions = new Column<Person>('Actions', { renderer: RowActions, overflow: true });

  /** Sorted by age, another parent comes first at each load. */
  const load = (turn: number): Person[] =>
    NAMES.map((name, id) => ({
      id,
      name,
      age: (id + turn) % NAMES.length,
      hobby: `Hobby ${turn}`,
      // Child keys are unique within their parent only.
      friends: [1, 2].map(friend => ({ id: friend, name: `${name}'s friend ${friend}`, age: turn })),
    }));

  async function showLoads() {
    let data = load(0);
    const screen = await render(Table<Person>, {
      ...{ kind: 'people', columns: [...columns, actions], data, key, defaultSortColumn: 'Age' },
      row: new Row(rowInformation),
    });
    // Reads the flags from the objects that `reload` passed last, which shows that the table has
    // written the selection into the new objects and not just kept its checkboxes.
    const getSelected = () =>
      data
        .flatMap(person => [person, ...(person.friends ?? [])])
        .filter(({ selected }) => selected)
        .map(({ name }) => name);
    const reload = async (turn: number) => {
      data = load(turn);
      await screen.rerender({ data });
      // The hobby contains the turn, so its appearance proves that the new objects have been drawn
      // before the test goes on.
      await expect.element(row('Ada').getByText(`Hobby ${turn}`)).toBeVisible();
    };
    return { screen, reload, getSelected };
  }

  test('with their selection, unless an object has its own', async () => {
    const { screen, reload, getSelected } = await showLoads();
    // Ada and Eve bring their two friends along, while Ben's friend comes alone: 3 + 1 + 3 makes
    // the seven names below.
    for (const name of ['Ada', "Ben's friend 2", 'Eve']) await checkbox(name).click();
    const selected = [
      'Ada',
      "Ada's friend 1",
      "Ada's friend 2",
      "Ben's friend 2",
      'Eve',
      "Eve's friend 1",
      "Eve's friend 2",
    ];
    for (const turn of [1, 2, 3]) {
      await reload(turn);
      expect(getSelected()).toEqual(selected);
    }
    await expect.element(checkbox("Ben's friend 2")).toBeChecked();
    await expect.element(checkbox("Ben's friend 1")).not.toBeChecked();

    const flags = new Map([
      ['Ada', false],
      ['Finn', true],
    ]);
    // Three cases in one load: Ada's false removes her, Finn's true adds him, and Eve, who is not
    // in the map, gets undefined and keeps her selection.
    await screen.rerender({ data: load(4).map(person => ({ ...person, selected: flags.get(person.name) })) });
    await expect.element(checkbox('Ada')).not.toBeChecked();
    await expect.element(checkbox('Eve')).toBeChecked();
    await expect.element(checkbox('Finn')).toBeChecked();
  });

  test('without their selection once they have been out of sight', async () => {
    const { screen, getSelected } = await showLoads();
    const all = load(0);
    // `regroup` copies only the parents. The friends remain the same objects throughout, so a flag
    // left on one of them would come back together with Ada.
    await screen.rerender({ data: all });
    await checkbox('Ada').click();
    // As the containers list does, which makes its groups anew at each search.
    const regroup = () => all.map(person => ({ ...person, selected: undefined }));
    // Ada is gone for one update. At that point the table has to forget her and reset the flags it
    // wrote into her friends, or the next update would show them checked.
    await screen.rerender({ data: regroup().slice(1) });
    await screen.rerender({ data: regroup() });
    await expect.element(checkbox('Ada')).toBeVisible();
    await expect.element(checkbox("Ada's friend 1")).not.toBeChecked();

    await checkbox('Ada').click();
    await screen.unmount();
    // Unmounting resets the flags as well; they are false then, not undefined, as the table had
    // written them.
    expect(all[0]?.friends?.map(({ selected }) => selected)).toEqual([false, false]);
    expect(getSelected()).toEqual([]);
  });

  test('with the focus, an open menu and a press of the mouse', async () => {
    const { reload } = await showLoads();
    await row('Dan').getByRole('button', { name: 'kebab menu' }).click();
    const entry = page.getByRole('button', { name: 'Delete Dan' });
    await expect.element(entry).toBeVisible();
    const expander = row('Cleo').getByRole('button', { name: 'Collapse Row' });
    // The focus is in Cleo's row while Dan's menu is open, so that each load must preserve the
    // state of two different rows while both move.
    expander.element().focus();
    for (const turn of [1, 2, 3, 4, 5]) {
      await reload(turn);
      await expect.element(entry).toBeVisible();
      await expect.element(expander).toHaveFocus();
    }

    // In the same order: what moves away from under the pointer is not clicked.
    const pressed = row('Ben').getByText('Ben');
    // The load happens between press and release. Turn 11 gives the same ages as turn 5, since
    // both leave the same remainder by 6, so Ben stays under the pointer.
    pressed.element().addEventListener('mousedown', () => void reload(5 + NAMES.length), { once: true });
    await pressed.click({ delay: 300 });
    // The press began on an object of turn 5, but the handler must get the current one, of turn
    // 11.
    expect(onClick.mock.calls[0]?.[0]).toMatchObject({ name: 'Ben', hobby: 'Hobby 11' });
  });
});

// `listPods(2)` lacks the pods whose id leaves 0 or 1 when divided by 13, such as pod-0, pod-1 and
// pod-13, and gains new-0 and new-1. Sorted by Id, new-1 with -1 comes first. With the clock
// stopped, the table's delays pass only when a test calls `rest`.
describe('while the user points at its rows', () => {
  beforeEach(stopClock);

  /** At each turn some have gone and others come, and all change their state. */
  const listPods = (turn: number): Person[] =>
    Array.from({ length: 300 }, (_, id) => ({ id, name: `pod-${id}`, age: (id * 7 + turn) % 9 }))
      .filter(({ id }) => id % 13 >= turn)
      .concat(Array.from({ length: turn }, (_, id) => ({ id: -id, name: `new-${id}`, age: id % 9 })));

  test.each(['Id', 'Age'])(
    'clicks hit what they were meant for, in a list by %s that never stands still',
    async title => {
      const onClick = vi.fn();
      const screen = await show({ data: listPods(0), row: { onClick } });
      if (title === 'Age') await header(title).click();
      let count = 0;
      for (let turn = 1; turn <= 6; turn++) {
        // Runs from y = 180 to y = 480, so that each turn points at another part of the list. The
        // position counts from the top of the document, hence `scrollY` is subtracted below, where
        // a place in the window is needed.
        const position = { x: 100, y: 60 * (turn + 2) };
        await userEvent.hover(document.documentElement, { position, force: true });
        const target = document
          .elementFromPoint(position.x, position.y - window.scrollY)
          ?.closest('[role=row]');
        const data = listPods(turn);
        await screen.rerender({ data });
        await userEvent.click(document.documentElement, { position, force: true });
        // Empty if the row pointed at is no longer in the new data: then the click must reach
        // nobody, rather than the row that might have moved into its place.
        const meant = data.filter(({ name }) => name === target?.getAttribute('aria-label'));
        expect(onClick.mock.calls.map(([person]) => person)).toEqual(meant);
        onClick.mockReset();
        count += meant.length;
      }
      // Clicks that reach nobody also pass the comparison above, so this makes sure that enough of
      // them did hit a row.
      expect(count).toBeGreaterThan(3);
    },
  );

  // Five moves, 600ms apart. No pause is as long as the 700ms that count as rest elsewhere, but
  // together they last 3 seconds, after which new data must not be held back any longer.
  const wander = async (): Promise<void> => {
    for (const name of ['pod-2', 'pod-3', 'pod-4', 'pod-5', 'pod-6']) {
      rest(600);
      await row(name).hover();
    }
  };

  test.each<[string, Pick<Options, 'data' | 'filter'>, (() => unknown)?]>([
    ['leaves them', { data: listPods(2) }, () => header('Id').hover()],
    ['rests', { data: listPods(2) }, () => rest(700)],
    ['has moved for long', { data: listPods(2) }, wander],
    ['searches', { data: listPods(2), filter: 'n' }],
    ['goes to another list', { data: listPods(2).slice(-2) }],
  ])('what is new waits until the user %s', async (_, next, act) => {
    const screen = await show({ data: listPods(0), filter: '' });
    await row('pod-1').hover();
    // The cases with an action first check that the old rows are still there, pod-0 and pod-1
    // included, although the new data lacks them. A search or another list has no action, as it
    // must show at once.
    if (act) {
      await screen.rerender(next);
      expect(getRowNames().slice(0, 3)).toEqual(['pod-0', 'pod-1', 'pod-2']);
      await act();
      flushSync();
    } else await screen.rerender(next);
    expect(getRowNames().slice(0, 2)).toEqual(['new-1', 'new-0']);
  });

  test('clicks hit what they were meant for when the list would go on during the press', async () => {
    const onClick = vi.fn();
    const screen = await show({ data: listPods(0), row: { onClick } });
    await wander();
    await screen.rerender({ data: listPods(0).slice(1) });
    // The list is about to go on. The 100ms that pass in the mousedown handler put that moment
    // between press and click, where a change would slip another row under the pointer.
    rest(590);
    const pressed = row('pod-6').getByText('pod-6');
    pressed.element().addEventListener('mousedown', () => rest(100), { once: true });
    await pressed.click();
    expect(onClick.mock.lastCall?.[0].name).toBe('pod-6');
  });

  // `listOthers` leaves out about 15 of 97 pods, others at each turn: for pod-10 the remainder is
  // 100 % 97 = 3 at turn 0, so it is there, but 180 % 97 = 83 at turn 16, so it is not. The pod
  // pointed at is kept, as its click needs a row to arrive at.
  test('clicks hit what they were meant for in the middle of a list, also long after pointing', async () => {
    const onClick = vi.fn();
    /** At each turn others come and go, above the one that is pointed at and around it. */
    const listOthers = (turn: number, pointed?: string | null): Person[] =>
      Array.from({ length: 350 }, (_, id) => ({ id, name: `pod-${id}`, age: 1 })).filter(
        ({ id, name }) => (id ** 2 + turn * 5) % 97 < 82 || name === pointed,
      );
    const screen = await show({ data: listOthers(0), row: { onClick } });
    // The first one is mostly behind the header.
    window.scrollTo(0, 9032);
    await expect.element(row('pod-193')).toBeInViewport();
    const pointed: unknown[] = [];
    const clicked: unknown[] = [];
    for (let turn = 1; turn < 48; turn += 2) {
      // Goes through seven heights, 58px apart, from 33 to 381, so that rows right behind the
      // header and further down are both tried.
      const y = 33 + 58 * (turn % 7);
      const findRow = () => document.elementFromPoint(100, y)?.closest('[role=row]');
      const position = { x: 100, y: window.scrollY + y };
      await userEvent.hover(document.documentElement, { position, force: true });
      const name = findRow()?.getAttribute('aria-label');
      // Two updates with 450ms after each: the click comes 900ms after the last movement of the
      // pointer, when the table no longer sees it as recent.
      for (const next of [turn, turn + 1]) {
        await screen.rerender({ data: listOthers(next, name) });
        rest(450);
        flushSync();
      }
      // Dispatched directly, because a click by `userEvent` would move the pointer first and so
      // renew the pointing. A `detail` of 1 marks it as a click of the mouse; one from the
      // keyboard has 0.
      findRow()?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
      pointed.push(name);
      clicked.push(onClick.mock.lastCall?.[0].name);
      rest(450);
    }
    expect(clicked).toEqual(pointed);
  });

  test('groups keep their rows, too, also when one is folded', async () => {
    const listFamily = (...names: string[]) => [
      { id: 1, name: 'Adam', age: 50, friends: names.map((name, id) => ({ id, name, age: 1 })) },
    ];
    const screen = await show({
      data: listFamily('Ben', 'Dan'),
      row: { children: person => person.friends },
    });
    await row('Ben').hover();
    await screen.rerender({ data: listFamily('Ann', 'Ben') });
    const expander = row('Adam').getByRole('button');
    await expander.click();
    await expander.click();
    // Folding and unfolding must not let the waiting data in: Dan, already gone from it, keeps his
    // place, and Ann is not there yet. Being inert, Dan's row takes no input in the meantime.
    expect(getRowNames()).toEqual(['Adam', 'Ben', 'Dan']);
    expect(document.querySelector('[inert]')).toBe(row('Dan').element());
    rest(700);
    flushSync();
    expect(getRowNames()).toEqual(['Adam', 'Ann', 'Ben']);
  });
});

/**
 * Henry and Adam serve several tests below, which count on finding Henry unselected at the start.
 * Adam's lower id puts him before Henry when sorted by Id.
 */
const HENRY = { id: 2, name: 'Henry', age: 27 };
const ADAM = { id: 0, name: 'Adam', age: 5 };

test.each([
  ['before it', [HENRY], [ADAM, HENRY]],
  ['before it in its group', [{ ...ADAM, friends: [HENRY] }], [{ ...ADAM, friends: [{ ...ADAM }, HENRY] }]],
])('when a row comes %s, the neighbour that was moved takes no click at once', async (_, before, after) => {
  const onClick = vi.fn();
  const screen = await show({
    data: before,
    row: { selectable: () => true, children: person => person.friends, onClick },
  });
  // Measured before the update, since the clicks go to where Henry was when the user aimed,
  // whatever stands there now.
  const places = [checkbox('Henry'), row('Henry').getByText('Henry')].map(locator =>
    locator.element().getBoundingClientRect(),
  );
  await screen.rerender({ data: after });
  for (const { x, y, width, height } of places) {
    const target = document.elementFromPoint(x + width / 2, y + height / 2);
    // Goes straight to the element in that place, without the pointer movement that a simulated
    // click would bring and that would count as having looked.
    target?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
  }
  expect(page.getByRole('checkbox', { checked: true }).elements()).toEqual([]);
  expect(onClick).not.toHaveBeenCalled();
  // Who looks first finds everything as usual.
  await checkbox('Henry').click();
  await expect.element(checkbox('Henry')).toBeChecked();
});

test('what the user has moved takes clicks at once', async () => {
  const friends = [{ ...ADAM, name: 'Eve' }];
  const data = [{ ...ADAM, friends }, HENRY];
  const screen = await show({
    ...{ data, filter: '' },
    row: { selectable: () => true, children: person => person.friends },
  });
  // Forced, so that the click doesn't wait for the row to come to rest, which would hide a short
  // refusal.
  const click = () => checkbox('Henry').click({ force: true });
  // Folding hides Eve and moves Henry up. Sorting and searching move him further on, and after
  // each of them the click toggles his checkbox: on, off and on again.
  await row('Adam').getByRole('button').click();
  await click();
  await expect.element(checkbox('Henry')).toBeChecked();
  await header('Id').click();
  await click();
  await expect.element(checkbox('Henry')).not.toBeChecked();
  await header('Id').click();
  await screen.rerender({ data: [HENRY], filter: 'H' });
  await click();
  await expect.element(checkbox('Henry')).toBeChecked();
});

test.each([
  ['was moved', [ADAM, { id: 1, name: 'Eve', age: 9 }, HENRY], false],
  ['has gone', [ADAM], true],
])('the menu of a row that %s lets no click through to the neighbour under it', async (_, data, isHeld) => {
  stopClock();
  const onClick = vi.fn();
  const children = createRawSnippet(() => ({ render: () => '<button>Stop</button>' }));
  const screen = await show({ data: [ADAM, HENRY], row: { onClick } });
  // The menu is mounted inside Henry's row, so its clicks bubble through the row and it shares the
  // fate of that element.
  const target = row('Henry').element();
  const menu = mount(DropDownMenuItems, { target, props: { clientX: 0, clientY: 0, children } });
  onTestFinished(() => unmount(menu));
  const panel = target.querySelector('[popover]');
  // Stretches the menu over the whole window, so that the forced click on Adam below lands on the
  // menu, which lies above him.
  panel?.setAttribute('style', 'inset: 0; width: 100%; height: 100%; max-height: none');
  // Pointing at Adam makes the table hold back the new list. Otherwise Henry's row would go at
  // once, and the menu with it.
  if (isHeld) await row('Adam').hover({ force: true });
  await screen.rerender({ data });
  await row('Adam').click({ force: true });
  expect(onClick).not.toHaveBeenCalled();
});

test.each([
  ['was moved', [HENRY], [ADAM, HENRY], false],
  ['has gone', [ADAM, HENRY], [ADAM], true],
])('the dialog of a row that %s takes clicks, and is as easy to read', async (_, before, after, isHeld) => {
  stopClock();
  const onclose = vi.fn();
  const save = vi.fn();
  const children = createRawSnippet(() => ({
    render: () => '<button>Save</button>',
    setup: button => button.addEventListener('click', save),
  }));
  const screen = await show({ data: before });
  const dialog = mount(Modal, { target: row('Henry').element(), props: { onclose, children } });
  onTestFinished(() => unmount(dialog));
  if (isHeld) await row('Adam').hover({ force: true });
  await screen.rerender({ data: after });
  // Opacity applies to everything inside an element and can't be undone by a descendant, so fading
  // the row or its wrapper would fade the dialog, too.
  expect(getComputedStyle(row('Henry').element().parentElement ?? document.body).opacity).toBe('1');
  // The button has to work although the row around it refuses clicks for the moment, and the press
  // must not count as one outside the dialog, which would close it.
  await page.getByRole('button', { name: 'Save' }).click({ force: true });
  expect(save).toHaveBeenCalledOnce();
  expect(onclose).not.toHaveBeenCalled();
});

describe('row activation', () => {
  const onClick = vi.fn();
  // The mock is shared, and the tests compare its whole list of calls, so those of the previous
  // test have to go.
  afterEach(() => onClick.mockReset());

  test('by a click anywhere but in controls and excluded columns', async () => {
    const data = createPeople();
    await show({
      data,
      row: {
        onClick,
        selectable: () => true,
        children: ({ name }) => (name === 'John' ? [{ id: 9, name: 'Zoe', age: 1 }] : []),
      },
    });
    await row('John').getByText('57 years').click();
    const corner = { position: { x: 2, y: 2 } };
    // Henry has no children, so the corner of his first cell is plain row. For John the same
    // corner belongs to the button that folds his children.
    await row('Henry').getByRole('cell').first().click(corner);
    expect(onClick.mock.calls).toEqual([
      [data[0], expect.any(MouseEvent)],
      [data[1], expect.any(MouseEvent)],
    ]);

    // Four clicks that must not activate a row: in an excluded column, on a checkbox, on a child
    // row and on the folding button. That Zoe disappears afterwards proves that the last one
    // reached the button.
    await row('John').getByText('Chess').click();
    await checkbox('John').click();
    await row('Zoe').getByText('Zoe').click();
    // The button fills its cell.
    await row('John').getByRole('cell').first().click(corner);
    await expect.element(row('Zoe')).not.toBeInTheDocument();
    expect(onClick).toHaveBeenCalledTimes(2);
  });

  test('by Enter and Space on the row itself', async () => {
    const data = createPeople();
    await show({ data, row: { onClick, selectable: () => true } });
    row('John').element().focus();
    // Presses Enter, Space and the letter x. Only the first two activate the row, hence two calls.
    await userEvent.keyboard('{Enter} x');
    expect(onClick.mock.calls).toEqual([
      [data[0], expect.any(KeyboardEvent)],
      [data[0], expect.any(KeyboardEvent)],
    ]);
    await userEvent.tab();
    await expect.element(checkbox('John')).toHaveFocus();
    // This Space belongs to the focused checkbox. Though the key event bubbles up to the row, it
    // must not count as an activation, so the number stays at 2.
    await userEvent.keyboard(' ');
    expect(onClick).toHaveBeenCalledTimes(2);
  });

  test('not of rows that refuse it', async () => {
    await show({ row: { onClick, clickable: person => person.name !== 'John' } });
    await row('John').getByText('57 years').click();
    expect(onClick).not.toHaveBeenCalled();
    await expect.element(row('John')).not.toHaveAttribute('tabindex');
    await expect.element(row('Henry')).toHaveAttribute('tabindex', '0');
    // One cell of the table's own precedes the columns, so index 3 is Age and index 4 is Hobby.
    // Only cells that would take a row click are dimmed; Hobby never takes one and keeps its full
    // opacity.
    await expect.element(row('John').getByRole('cell').nth(3)).toHaveStyle({ opacity: '0.5' });
    await expect.element(row('John').getByRole('cell').nth(4)).toHaveStyle({ opacity: '1' });
  });
});

describe('child rows', () => {
  const children = ({ name }: Person) => [{ id: 9, name: `${name}'s friend`, age: 1 }];
  const expander = (name: string) => row(name).getByRole('button');

  test('stay collapsed when the table is shown again', async () => {
    const screen = await show({ row: { children } });
    await expander('Henry').click();
    expect(getRowNames()).toEqual(['John', "John's friend", 'Henry', 'Charlie', "Charlie's friend"]);
    await expect.element(expander('Henry')).toHaveAccessibleName('Expand Row');
    await expect.element(expander('Henry')).toHaveAttribute('aria-expanded', 'false');
    await screen.unmount();

    // A table of another kind doesn't know what was folded among the people, though its rows have
    // the same names.
    const other = await show({ row: { children }, kind: 'guests' });
    await expect.element(row("Henry's friend")).toBeVisible();
    await other.unmount();

    await show({ row: { children } });
    await expect.element(row("Henry's friend")).not.toBeInTheDocument();
    await expander('Henry').click();
    await expect.element(row("Henry's friend")).toBeVisible();
  });

  // All names are the same, so only the key can tell the rows apart. The first is folded through
  // `collapsed`; the click on the third has no effect, and the second shows that no row is folded
  // in its stead.
  test('collapse by key, and not without one', async () => {
    const data = createPeople().map(person => ({ ...person, name: 'Same' }));
    const key = (person: Person) => (person.id === 3 ? '' : `person ${person.id}`);
    await show({ data, row: { children }, key, collapsed: ['person 1'] });
    const expanders = page.getByRole('button', { name: /Row$/ });
    await expanders.nth(2).click();
    await expect.element(expanders.nth(0)).toHaveAccessibleName('Expand Row');
    await expect.element(expanders.nth(1)).toHaveAccessibleName('Collapse Row');
    await expect.element(expanders.nth(2)).toHaveAccessibleName('Collapse Row');
  });
});

describe('a long table', () => {
  // Gives rows named "High" a height that the table can't foresee, so that it has to measure them.
  // The returned function removes the style after each test.
  beforeEach(() => {
    const style = document.head.appendChild(document.createElement('style'));
    style.textContent = '[aria-label=High] { height: 200px }';
    return () => style.remove();
  });

  const data = Array.from(
    { length: 2000 },
    (_, id): Person => ({
      id,
      name: `Person ${id}`,
      age: id % 90,
      friends: id % 10 === 0 ? [{ id: -id, name: `Friend of ${id}`, age: 1 }] : [],
    }),
  );
  const long = { data, row: { children: (person: Person) => person.friends, onClick: () => {} } };

  // Looks through all layers at the point, so that something lying over the row doesn't hide it.
  // The result is undefined where no row has been drawn.
  function getRowInMiddle(): string | null | undefined {
    const elements = document.elementsFromPoint(innerWidth / 2, innerHeight / 2 + 5);
    return elements.find(element => element.matches('[role=row]'))?.getAttribute('aria-label');
  }

  test('draws what is near the window, and tells its whole length', async () => {
    await show(long);
    const table = page.getByRole('table');
    // Every tenth of the 2000 persons has one friend: 2000 + 200 rows and the header make 2201.
    // The last row is in the document from early on, although it is far from the window.
    await expect.element(table).toHaveAttribute('aria-rowcount', '2201');
    expect(getRowNames().length).toBeLessThan(60);
    await expect.element(row('Person 1999')).toHaveAttribute('aria-rowindex', '2201');

    const height = document.documentElement.scrollHeight;
    expect(height).toBeGreaterThan(2200 * 48);
    window.scrollTo(0, height / 2);
    // Half of the height is about row 1100. Ten persons take eleven rows, so that is near Person
    // 1000.
    await expect.poll(getRowInMiddle).toMatch(/^Person (99|100)\d$/);
    expect(getRowNames().length).toBeLessThan(60);
  });

  test('is walked through with the Tab key from both ends', async () => {
    await show(long);
    // Not in the first frame.
    await expect.element(row('Person 1999')).toBeInTheDocument();
    row('Person 1999').element().focus();
    await expect.element(row('Person 1998')).toBeInViewport();
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
    await expect.element(row('Person 1998')).toHaveFocus();
    // The focused row is far outside the window now, but it and its neighbour must stay drawn: if
    // they went, the focus would be lost and Shift+Tab would have nowhere to go.
    window.scrollTo(0, 0);
    await expect.element(row('Person 5')).toBeInViewport();
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
    await expect.element(row('Person 1997')).toHaveFocus();
  });

  test('leaves no work behind when it goes at once', async () => {
    const failed = vi.fn();
    window.addEventListener('error', failed);
    const screen = await show(long);
    // Gives the table time to plan work for the next frame. Then it is unmounted, and a callback
    // that still ran in that frame and missed its elements would raise an `error` event on the
    // window.
    await new Promise(resolve => setTimeout(resolve));
    await screen.unmount();
    await new Promise(requestAnimationFrame);
    window.removeEventListener('error', failed);
    expect(failed).not.toHaveBeenCalled();
  });

  test('has no gap in the window when others come and go, wherever it is scrolled', async () => {
    const screen = await show(long);
    const getDrawnEnd = () => {
      const rows = page.getByRole('row').elements();
      const edges = rows.map(element => element.getBoundingClientRect());
      // Takes only rows that begin above the lower edge of the window. The last row of the table
      // is drawn as well, and its far-off bottom would hide any gap.
      return Math.max(...edges.filter(({ top }) => top < innerHeight).map(({ bottom }) => bottom));
    };
    // Steps of 40px are smaller than a row, so the edges of the window cut the rows at a different
    // point each time.
    for (const [index, position] of [10_000, 10_040, 10_080, 10_120, 10_160].entries()) {
      window.scrollTo(0, position);
      await expect.poll(() => getRowNames().length).toBeGreaterThan(30);
      await screen.rerender({ data: data.slice(0, -1 - index) });
      // Between the rows is some space.
      expect(getDrawnEnd()).toBeGreaterThan(innerHeight - 10);
    }
  });

  // The second size makes rows differ from the height expected at 16px, so that errors in the
  // estimate would add up over the hundreds of rows above the window.
  test.each(['16px', '17px'])(
    'keeps the rows in view in their places when others come, go and change places above them, with letters of %s',
    async size => {
      document.documentElement.style.fontSize = size;
      onTestFinished(() => void document.documentElement.style.removeProperty('font-size'));
      const screen = await show(long);
      window.scrollTo(0, 20_000);
      await expect.poll(getRowInMiddle).toMatch(/^Person 3\d\d$/);
      const name = getRowInMiddle() ?? '';
      const top = row(name).element().getBoundingClientRect().top;
      const newcomers = [-1, -2, -3].map(id => ({ id, name: `Newcomer ${-id}`, age: 1 }));
      // Three more rows above, then five persons fewer, then the first state again, then Person 7
      // sent to the end by a new id. Each is compared with the top measured at the start, so that
      // small shifts can't accumulate unseen.
      for (const changed of [
        [...newcomers, ...data],
        data.slice(5),
        data,
        data.map(person => (person.id === 7 ? { ...person, id: 5000 } : person)),
      ]) {
        await screen.rerender({ data: changed });
        expect(Math.abs(row(name).element().getBoundingClientRect().top - top)).toBeLessThan(3);
      }
      await page.getByRole('columnheader', { name: 'Id' }).click();
      // Sorting is the user's own wish for another order, so here the table must not follow the
      // row that was in the middle.
      expect(getRowInMiddle()).not.toBe(name);
    },
  );

  // Fractions put newcomers between two ids: 299.5 sorts right after Person 299. The numbers in
  // the second place are the ids that are removed; giving one back with another id makes it a
  // move.
  test.each<[string, number[], Person[]]>([
    ['six go at once above and between them', [297, 298, 299, 302, 304, 306], []],
    ['another one comes right above them', [], [{ id: 299.5, name: 'Newcomer', age: 1 }]],
    ['the first one goes to the end', [300], [{ id: 5000, name: 'Person 300', age: 1 }]],
    ['the first one goes a little further down', [300], [{ id: 302.5, name: 'Person 300', age: 1 }]],
    ['a high one comes above them', [], [{ id: 298.5, name: 'High', age: 1 }]],
    ['a high one comes at the very start', [], [{ id: -1, name: 'High', age: 1 }]],
    ['a high one comes in the place of another above them', [297], [{ id: 297.5, name: 'High', age: 1 }]],
  ])('leaves the others in view when %s', async (_, gone, come) => {
    const screen = await show({ data });
    const getTop = (name: string) => row(name).element().getBoundingClientRect().top;
    const viewTop = () => header('Id').element().getBoundingClientRect().bottom;
    // Counts a row only if its top is below the header and at least 48px above the lower edge of
    // the window; partly hidden ones may leave the view.
    const listInView = () =>
      getRowNames().filter(name => name && getTop(name) >= viewTop() && getTop(name) < innerHeight - 48);
    // Keeps the pointer off the rows, as the table would otherwise hold back the new data.
    await header('Id').hover();
    // Most of Person 299 is behind the header.
    window.scrollTo(0, 300 * 58 - 26);
    await expect.element(row('Person 305')).toBeInViewport();
    const staying = listInView().filter(name => !gone.some(id => name === `Person ${id}`));
    await screen.rerender({ data: [...data.filter(({ id }) => !gone.includes(id)), ...come] });
    // Checked right after the update and once more after drawing and measuring, since correcting
    // an estimated height could still push the rows away.
    expect(listInView()).toEqual(expect.arrayContaining(staying));
    // Some time later, the list also draws what is around the window, and measures everything.
    await expect.poll(() => getRowNames().length).toBeGreaterThan(30);
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
    expect(listInView()).toEqual(expect.arrayContaining(staying));
  });

  test('leaves the others in view when high ones come in quick succession, and forgets those that go', async () => {
    const key = ({ id }: Person) => String(id);
    const screen = await show({ data, key });
    window.scrollTo(0, 300 * 58);
    await expect.element(row('Person 305')).toBeInViewport();
    const getTop = () => row('Person 305').element().getBoundingClientRect().top;
    const top = getTop();
    // Each is 200px high and sorts above the row that is watched. They come without a frame in
    // between, so the next one arrives before the height of the former has been measured.
    const high = [298.5, 297.5, 296.5].map(id => ({ id, name: 'High', age: 1 }));
    for (const count of [1, 2, 3]) {
      await screen.rerender({ data: [...data, ...high.slice(0, count)] });
      // Lets the list draw what is around the window, before the next frame measures that.
      window.dispatchEvent(new Event('resize'));
    }
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
    expect(Math.abs(getTop() - top)).toBeLessThan(3);

    await screen.rerender({ data: [...data, ...high.slice(1)] });
    await screen.unmount();
    // 298.5 left the data before the table was unmounted, so its height is forgotten. Rows of the
    // expected height have no entry, which leaves the two high ones.
    expect([...(extraHeightsMap.get('people')?.keys() ?? [])].toSorted()).toEqual(['296.5', '297.5']);
  });

  // On the way up, rows turn out higher than expected. Correcting the scroll position for them
  // must not keep the window from arriving at exactly 0.
  test('is scrolled to its start by the Home key, also with rows that are higher than expected', async () => {
    await show({ data: data.map(person => ({ ...person, name: 'High' })), key: ({ id }) => String(id) });
    window.scrollTo(0, 50_000);
    await expect.poll(() => getRowNames().length).toBeGreaterThan(10);
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    await userEvent.keyboard('{Home}');
    await expect.poll(() => window.scrollY).toBe(0);
  });

  test('leaves what stands below it in view when one of its rows grows', async () => {
    const screen = await show({ key: ({ id }) => String(id) });
    const below = document.body.appendChild(document.createElement('p'));
    below.style.height = '3000px';
    onTestFinished(() => below.remove());
    window.scrollTo(0, 1000);
    await expect.poll(() => window.scrollY).toBe(1000);
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    const { top } = below.getBoundingClientRect();
    // The table is above the window by now. Henry's row grows to 200px there, which would push the
    // paragraph down if the scroll position were not adjusted by the same amount.
    await screen.rerender({
      data: createPeople().map(person => (person.id === 2 ? { ...person, name: 'High' } : person)),
    });
    await expect.poll(() => row('High').element().getBoundingClientRect().height).toBe(200);
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    expect(Math.abs(below.getBoundingClientRect().top - top)).toBeLessThan(3);
  });

  test.each([
    ['another one', (id: number, focused: number) => (id === focused ? id + 1500 : id)],
    ['all others', (id: number) => (id * 999) % 2003],
  ])('stays where it is scrolled to when the focused row and %s change places', async (_, move) => {
    const screen = await show(long);
    window.scrollTo(0, 20_000);
    await expect.poll(getRowInMiddle).toMatch(/^Person 3\d\d$/);
    const name = getRowInMiddle() ?? '';
    row(name).element().focus();
    const focused = Number(name.split(' ')[1]);
    await screen.rerender({ data: data.map(person => ({ ...person, id: move(person.id, focused) })) });
    await expect.element(row(name)).toHaveFocus();
    // The focus has to stay with the row, but the window must not travel after it; about one row
    // of tolerance is left.
    expect(Math.abs(window.scrollY - 20_000)).toBeLessThan(60);
  });

  test('shows its end when it gets shorter than the place scrolled to', async () => {
    const screen = await show(long);
    window.scrollTo(0, 50_000);
    await expect.poll(getRowInMiddle).toMatch(/^Person [89]\d\d$/);
    await screen.rerender({ data: data.slice(0, 100) });
    // 110 rows are left, so the browser moves the window back to the new end. Person 98 is asked
    // for, because the last row, Person 99, is drawn anyway and would prove nothing.
    expect(getRowNames()).toContain('Person 98');
  });
});
