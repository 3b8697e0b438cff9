import './page.css';
import { mount } from 'svelte';
import StartupGate from './app/StartupGate.svelte';
import { loadIconFont } from './icons/loadIconFont.ts';

// The stores load on events that come once, at the start: each must be there before, also when only a later screen uses it.
import.meta.glob(['./stores/*.ts', '!./stores/*.test.ts'], { eager: true });

const target = document.getElementById('app');
if (target) mount(StartupGate, { target });
requestIdleCallback(loadIconFont);
