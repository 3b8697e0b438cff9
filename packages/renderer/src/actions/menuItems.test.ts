/*
 * Compares types only: expectTypeOf does nothing at run time, so it takes a type check of this
 * code to make the test fail.
 */
import type { MenuContext } from '@velkor-desktop/core-api/menu-context';
import type { MenuItems } from '@velkor-desktop/core-api/menu-items';
import { expectTypeOf, test } from 'vitest';
import type { ComposeInfoUI } from '../compose/ComposeInfoUI.ts';
import type { ContainerInfoUI } from '../containers/ContainerInfoUI.ts';
import type { ImageInfoUI } from '../images/ImageInfoUI.ts';
import type { NetworkInfoUI } from '../networks/NetworkInfoUI.ts';
import type { PodInfoUI } from '../pods/PodInfoUI.ts';
import type { VolumeInfoUI } from '../volumes/VolumeInfoUI.ts';

test("the page's records have what extensions are told that their commands receive", () => {
  // Equality works both ways: a menu context without an item type fails, and so does an item type
  // under a key that is no context.
  expectTypeOf<keyof MenuItems>().toEqualTypeOf<MenuContext>();
  // A record may have more than the extensions are told of, but nothing of that may be absent or
  // of another type.
  expectTypeOf<ComposeInfoUI>().toExtend<MenuItems['dashboard/compose']>();
  expectTypeOf<ContainerInfoUI>().toExtend<MenuItems['dashboard/container']>();
  expectTypeOf<ImageInfoUI>().toExtend<MenuItems['dashboard/image']>();
  expectTypeOf<NetworkInfoUI>().toExtend<MenuItems['dashboard/network']>();
  expectTypeOf<PodInfoUI>().toExtend<MenuItems['dashboard/pod']>();
  expectTypeOf<VolumeInfoUI>().toExtend<MenuItems['dashboard/volume']>();
});
