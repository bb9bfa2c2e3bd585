/*
 * Hands `begin` a function that imports the application and starts it.
 */
import { begin } from './begin';

await begin(async () => (await import('Mobile/application')).startApplication());
