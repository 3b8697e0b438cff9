/*
 * Turns an engine's version into yes-or-no answers about what it supports. The checks compare
 * through `isVersionAtLeast`, so an undefined or unreadable version gives false, and some also
 * need a certain platform.
 */
import { arch } from 'node:process';
import { env } from '@velkor-desktop/api';
import { isVersionAtLeast } from './isVersionAtLeast.ts';

/** What an engine of the given version can do on this system. */
type Feature = (version: string | undefined) => boolean;

export const isStartNowAtMachineInitSupported: Feature = version => isVersionAtLeast(version, '4.0.0');

export const isRootfulMachineInitSupported: Feature = version => isVersionAtLeast(version, '4.1.0');

export const isVelkorSocketLocationMoved: Feature = version =>
  env.isLinux && isVersionAtLeast(version, '4.5.0');

export const isUserModeNetworkingSupported: Feature = version =>
  env.isWindows && isVersionAtLeast(version, '4.6.0');

export const isVelkor5OrLater: Feature = version => isVersionAtLeast(version, '5.0.0');

/**
 * The minimum is a pre-release so that 5.2.0-rc1 itself passes; against '5.2.0' it would not. A
 * process that isn't arm64 gets false whatever the version.
 */
export const isLibkrunSupported: Feature = version =>
  env.isMac && arch === 'arm64' && isVersionAtLeast(version, '5.2.0-rc1');

export const isPlaybookMachineInitSupported: Feature = version => isVersionAtLeast(version, '5.4.0');

export const isVelkor6OrLater: Feature = version => isVersionAtLeast(version, '6.0.0');

/** One call lists the machines of every provider. */
export const isMachineListAllProvidersSupported = isVelkor6OrLater;
