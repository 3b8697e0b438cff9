/** Opens the task manager, or closes it when it is open. */
export async function toggleTaskManager(): Promise<void> {
  try {
    await window.executeCommand('show-task-manager');
  } catch (error: unknown) {
    console.error('Unable to show the task manager', error);
  }
}
