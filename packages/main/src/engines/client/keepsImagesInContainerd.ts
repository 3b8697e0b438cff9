/** What an engine says of itself. */
export interface EngineDetails {
  ServerVersion: string;
  DriverStatus: [name: string, value: string][] | null;
}

/** Whether it has containerd's image store in place of its own. */
export function keepsImagesInContainerd({ DriverStatus }: EngineDetails): boolean {
  return DriverStatus?.some(([name]) => name === 'driver-type') ?? false;
}
