import '@velkor-desktop/ui/theme.css';
import { mount } from 'svelte';
import ContainerList from './ContainerList.svelte';

const link = document.querySelector('button');
link?.addEventListener('click', () => {
  link.remove();
  mount(ContainerList, { target: document.body });
});
