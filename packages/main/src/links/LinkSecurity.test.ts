/*
 * Runs the guard that LinkSecurity puts on ExternalLinks against a recording shell and a mocked
 * message box. The tests compare what the guard answers, what the shell was told to open and what
 * the user was asked. Links go straight to the guard, as ExternalLinks.openExternal would drop its
 * answer.
 */
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { expect, test, vi } from 'vitest';
import { requireDefined } from '../errors/requireDefined.ts';
import { ExternalLinks } from './ExternalLinks.ts';
import { LinkSecurity } from './LinkSecurity.ts';

/**
 * `response` is the label of the button that the mocked box presses. Without one the box answers
 * undefined, which opens and copies nothing, just as Cancel does.
 */
function setUp(response?: string) {
  const shell = new RecordingShell();
  const showMessageBox = vi.fn(async () => ({ response }));
  const links = new ExternalLinks(shell);
  // Creating LinkSecurity sets no guard; the setup call does, so it has to come before
  // `links.guard` is read.
  new LinkSecurity(links, { showMessageBox }, shell).setupSecurityRestrictionsOnLinks();
  const opened = () => shell.calls.filter(([name]) => name === 'openExternal').map(([, link]) => link);
  return { shell, showMessageBox, guard: requireDefined(links.guard, 'There is no guard'), opened };
}

// A host passes if it equals a trusted one or ends with a dot and that one, so `notlocalhost` asks
// though `docs.localhost` opens. The Windows path parses as a URL with the protocol `c:`, which
// the single-letter alternative refuses.
test.each([
  ['http://localhost:8080/', 'opens'],
  ['https://docs.localhost/intro', 'opens'],
  ['https://notlocalhost/', 'asks'],
  ['https://localhost.example.com/', 'asks'],
  ['mailto:help@localhost', 'asks'],
  ['vscode://localhost/extension', 'asks'],
  ['ms-settings:display', 'asks'],
  ['file:///etc/passwd', 'refuses'],
  [String.raw`C:\Windows\System32\calc.exe`, 'refuses'],
  ['javascript:alert(1)', 'refuses'],
])('%s: %s', async (link, outcome) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { guard, opened, showMessageBox } = setUp();
  await expect(guard(link)).resolves.toBe(outcome === 'opens');
  expect(opened()).toEqual(outcome === 'opens' ? [link] : []);
  expect(showMessageBox).toHaveBeenCalledTimes(outcome === 'asks' ? 1 : 0);
  vi.restoreAllMocks();
});

// The URL parser turns the letter into punycode, drops the line breaks and percent-encodes the
// direction override. Question and shell must both get that parsed form.
test.each([
  // The first letter is a Cyrillic one.
  ['https://\u0430pple.com/', 'https://xn--pple-43d.com/'],
  ['https://example.com/safe\n\n\n.evil', 'https://example.com/safe.evil'],
  ['mailto:a@example.com?subject=\u202Eevil', 'mailto:a@example.com?subject=%E2%80%AEevil'],
])('asks about %j as it will open', async (link, address) => {
  const { guard, opened, showMessageBox } = setUp('Open');
  await guard(link);
  expect(showMessageBox).toHaveBeenCalledWith(expect.objectContaining({ detail: address }), true);
  expect(opened()).toEqual([address]);
});

test('does what the user chose', async () => {
  const open = setUp('Open');
  await expect(open.guard('https://example.com/')).resolves.toBe(true);
  expect(open.opened()).toEqual(['https://example.com/']);

  const copy = setUp('Copy Link');
  await expect(copy.guard('https://example.com/')).resolves.toBe(false);
  expect(copy.opened()).toEqual([]);
  await expect(copy.shell.clipboard.readText()).resolves.toBe('https://example.com/');
});

test('says when the system can’t open a link, which can be copied then', async () => {
  const { shell, guard, showMessageBox } = setUp('Copy Link');
  // The host is trusted, so no question comes first: the box expected below is the error notice,
  // and its button does the copying.
  vi.spyOn(shell, 'openExternal').mockRejectedValue(new Error('There is no browser'));
  await expect(guard('https://localhost/intro')).resolves.toBe(false);
  expect(showMessageBox).toHaveBeenCalledWith(
    expect.objectContaining({ type: 'error', message: 'There is no browser' }),
    true,
  );
  await expect(shell.clipboard.readText()).resolves.toBe('https://localhost/intro');
});

// The host is among the trusted ones, so the link skips the question. The refusal comes from
// openTrusted before it reaches the shell, which leaves one notice and nothing opened.
test('says that a build without its publisher’s addresses has no such page', async () => {
  const { guard, opened, showMessageBox } = setUp();
  const link = 'https://engine.velkor.example/docs';
  await expect(guard(link)).resolves.toBe(false);
  expect(showMessageBox).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ message: expect.stringContaining(`${link} is a placeholder`) }),
    true,
  );
  expect(opened()).toEqual([]);
});
