/*
 * Loads the theme and icon font styles, then mounts the gallery component straight into the page
 * body.
 */
import '../src/theme.css';
import '../src/icons/iconFont.css';
import { mount } from 'svelte';
import Gallery from './Gallery.svelte';

mount(Gallery, { target: document.body });
