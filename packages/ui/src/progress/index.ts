export { default as LinearProgress } from './LinearProgress.svelte';
export { default as ProgressBar } from './ProgressBar.svelte';
export { default as Spinner } from './Spinner.svelte';
