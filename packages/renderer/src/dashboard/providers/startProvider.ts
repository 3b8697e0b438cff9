/** How long the page may take to hear that a provider has started. */
const PATIENCE = 5000;

/** Starts the provider, and completes when there is something new to show of it. */
export async function startProvider(internalId: string): Promise<void> {
  const changed = Promise.withResolvers<void>();
  // Before the call, since the change may come before its answer.
  const subscriptions = (['provider-change', 'provider:update-status'] as const).map(event =>
    window.events.receive(event, () => changed.resolve()),
  );
  let timer: ReturnType<typeof setTimeout> | undefined;
  try {
    await window.startProvider(internalId);
    timer = setTimeout(changed.resolve, PATIENCE);
    await changed.promise;
  } finally {
    clearTimeout(timer);
    for (const subscription of subscriptions) subscription.dispose();
  }
}
