/** Something that the application sets up around the shell's start. */
export interface AppPlugin {
  onBeforeReady?(): void;
  onReady(): Promise<void>;
  dispose(): void;
}
