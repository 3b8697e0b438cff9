/**
 * Holds the links, each a title with an address, that the Windows checks attach to their failures.
 */
const MICROSOFT = 'https://learn.microsoft.com/en-us';
/**
 * Two links below add the anchor of a step to it, so they depend on the headings of that page as
 * well as on its address.
 */
const WSL_GUIDE = `${MICROSOFT}/windows/wsl/install-manual`;

export const WSL_INSTALLATION = {
  title: 'WSL2 Manual Installation Steps',
  url: `${MICROSOFT}/windows/wsl/install`,
};

export const WSL_REQUIREMENTS = {
  title: 'WSL2 Manual Installation Steps',
  url: `${WSL_GUIDE}#step-2---check-requirements-for-running-wsl-2`,
};

export const VIRTUAL_MACHINE_PLATFORM = {
  title: 'Enable Virtual Machine Platform',
  url: `${WSL_GUIDE}#step-3---enable-virtual-machine-feature`,
};

/**
 * Lies on another host than the rest, so its address is written out in full.
 */
export const VIRTUALIZATION_FIRMWARE_DOC_LINKS = {
  title: 'Enable Virtualization on Windows',
  url: 'https://support.microsoft.com/en-us/windows/experience/enable-virtualization-on-windows',
};

export const HYPER_V_DOC_LINKS = {
  title: 'Hyper-V Manual Installation Steps',
  url: `${MICROSOFT}/virtualization/hyper-v-on-windows/quick-start/enable-hyper-v`,
};
