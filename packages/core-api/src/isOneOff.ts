/** Whether a container was made by `docker compose run`, say for a migration, which isn't to be done again. */
export function isOneOff(labels: Record<string, string>): boolean {
  return labels['com.docker.compose.oneoff'] === 'True';
}
