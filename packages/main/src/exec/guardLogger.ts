import type { Logger } from '@velkor-desktop/api';

/** Output comes at any time: an extension's logger that throws then would end the application. */
export function guardLogger(logger: Logger): Logger {
  const guard =
    (level: keyof Logger) =>
    (...data: unknown[]): void => {
      try {
        logger[level](...data);
      } catch (error: unknown) {
        console.error("Unable to log a program's output", error);
      }
    };
  return { log: guard('log'), warn: guard('warn'), error: guard('error') };
}
