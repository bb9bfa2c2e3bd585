import { Application } from 'framework/application/Application';

/** The running application: whoever raises or hears its events, or needs a controller, finds it here. */
export const app = new Application();
