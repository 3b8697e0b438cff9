/** Encrypts texts with a key that the system's secret store keeps. */
export interface Secrets {
  encryptStringAsync(text: string): Promise<Buffer>;
  decryptStringAsync(encrypted: Buffer): Promise<{ result: string }>;
}
