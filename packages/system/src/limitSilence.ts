const LONGEST_SILENCE = 30_000;

/**
 * Fails when the network falls silent during a download, to which `fetch` would listen for five minutes.
 *
 * @param download asks with the signal, and says whenever something has come
 */
export async function limitSilence<Result>(
  download: (signal: AbortSignal, onReceived: () => void) => Promise<Result>,
  callersSignal?: AbortSignal,
): Promise<Result> {
  const connection = new AbortController();
  const timer = setTimeout(() => {
    connection.abort(new Error(`Nothing more has come for ${LONGEST_SILENCE / 1000} seconds`));
  }, LONGEST_SILENCE);
  const signals = callersSignal ? [connection.signal, callersSignal] : [connection.signal];
  try {
    return await download(AbortSignal.any(signals), () => timer.refresh());
  } finally {
    clearTimeout(timer);
  }
}
