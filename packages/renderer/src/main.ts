/*
 * Mounts the startup gate into the page, and loads the icon font when the browser is idle.
 */
import './page.css';
import { mount } from 'svelte';
import './app/loadStores.ts';
import StartupGate from './app/StartupGate.svelte';
import { loadIconFont } from './icons/loadIconFont.ts';

const target = document.getElementById('app');
if (target) mount(StartupGate, { target });
requestIdleCallback(loadIconFont);
