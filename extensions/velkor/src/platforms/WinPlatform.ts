/** What Windows has for running machines. */
export class WinPlatform {
  async isWSLEnabled(): Promise<boolean> {
    return false;
  }

  async isHyperVEnabled(): Promise<boolean> {
    return false;
  }
}
