import drawing from './update-available.svg?raw';

/** The address of the badge of a provider that has an update. */
export const updateAvailableBadge = `data:image/svg+xml,${encodeURIComponent(drawing)}`;
