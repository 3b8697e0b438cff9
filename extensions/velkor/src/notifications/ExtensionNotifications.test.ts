/*
 * Follows the extension's cards through a fake API that keeps those on display and counts the
 * calls that showed them. The two differ on purpose: the titles tell what the user sees now, the
 * calls whether a card came up again. The state of the Mac's socket sits in an object that the
 * service reads through closures, so a test can change it between two checks.
 */
import { type FakeApiOptions, startFakeApi } from '@velkor-desktop/api/testing';
import { commands } from '@velkor-desktop/api/testing/module';
import { beforeEach, expect, test, vi } from 'vitest';
import { isDisguisedVelkorPath } from '../compatibility/isDisguisedVelkor.ts';
import { ExtensionNotifications } from './ExtensionNotifications.ts';

beforeEach(() => {
  vi.spyOn(console, 'debug').mockReturnValue();
  return () => vi.restoreAllMocks();
});

function setUp(options?: FakeApiOptions) {
  const fake = startFakeApi(options);
  const mac = { isEnabled: false, isDisguised: async () => false };
  const logError = vi.fn();
  // A second service made from the same set-up shares the fake's settings, as after a restart.
  const create = () =>
    new ExtensionNotifications(
      { logError },
      fake.get('env', 'isMac') ? { isEnabled: () => mac.isEnabled } : undefined,
      () => mac.isDisguised(),
    );
  const titles = () => fake.notifications.map(({ title }) => title);
  return { fake, mac, logError, create, titles, notifications: create() };
}

test('offers to set the engine up once, until it has been there', () => {
  const { fake, titles, notifications } = setUp();
  // The fake's system is Linux unless a test names another, so nothing appears.
  notifications.notifySetupVelkorNotLinux();
  expect(titles()).toEqual([]);
  notifications.notifySetupVelkor();
  notifications.notifySetupVelkor();
  expect(titles()).toEqual(['Velkor needs to be set up']);
  notifications.disposeNotification();
  expect(titles()).toEqual([]);
  notifications.notifySetupVelkor();
  // One call for the first two requests, and one after the card was withdrawn.
  expect(fake.callsOf('window.showNotification')).toHaveLength(2);

  // While the engine is updated, its machines come and go.
  notifications.shouldNotifySetup = false;
  notifications.disposeNotification();
  notifications.notifySetupVelkor();
  expect(titles()).toEqual([]);
  notifications.shouldNotifySetup = true;
  notifications.notifySetupVelkor();
  expect(titles()).toHaveLength(1);
});

const HELPER = 'Velkor Mac Helper needs to be set up';
const SOCKET = 'Docker socket is not disguised correctly';

// Each row starts from the cards that the row before has left, so their order matters. In the
// seventh the socket is taken again, yet no card appears: the one about the socket is remembered
// even after it is withdrawn.
test('tells what keeps Docker’s tools from the engine on macOS', async () => {
  const { fake, mac, logError, titles, notifications } = setUp({ platform: 'darwin' });
  for (const [isEnabled, isDisguised, expected] of [
    [false, undefined, [HELPER]],
    [true, undefined, []],
    [false, false, [HELPER]],
    [false, false, [HELPER]],
    [true, false, [SOCKET]],
    [true, true, []],
    [true, false, []],
    [false, true, []],
    [false, false, [HELPER]],
  ] as const) {
    // Without an answer, there is no socket.
    const ask = async () => isDisguised ?? isDisguisedVelkorPath('/nowhere/docker.sock');
    Object.assign(mac, { isEnabled, isDisguised: ask });
    await notifications.checkMacSocket();
    expect(titles()).toEqual(expected);
  }
  // The helper's card in rows one, three and nine, the socket's in row five. Row four finds its
  // card still up.
  expect(fake.callsOf('window.showNotification')).toHaveLength(4);

  // The rows above may have logged too. The helper is still off and its card still up, and a
  // failed question must not take it away.
  logError.mockClear();
  mac.isDisguised = () => Promise.reject(new Error('no socket'));
  await notifications.checkMacSocket();
  expect(titles()).toEqual([HELPER]);
  expect(logError).toHaveBeenCalledExactlyOnceWith('checkIfSocketDisguisedFailed', expect.anything());
});

test('the user can set the helper aside for good', async () => {
  const { titles, notifications, create } = setUp({ platform: 'darwin' });
  const registration = notifications.setupNotificationMacVelkor();
  await notifications.checkMacSocket();
  await commands.executeCommand('velkor.doNotShowMacHelperNotification');
  // Frees the command's name before the later service registers it again.
  registration.dispose();
  const later = create();
  later.setupNotificationMacVelkor();
  // The first service knows from its own field, the later one from the stored setting.
  for (const service of [notifications, later]) await service.checkMacSocket();
  expect(titles()).toEqual([]);
});
