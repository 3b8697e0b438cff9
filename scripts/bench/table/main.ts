import '@velkor-desktop/ui/theme.css';
import { mount } from 'svelte';

// The application, too, has the code of its lists before they are opened.
const { default: ContainerList } = await import('./ContainerList.svelte');
const link = document.querySelector('button');
link?.addEventListener('click', () => {
  link.remove();
  mount(ContainerList, { target: document.body });
});
