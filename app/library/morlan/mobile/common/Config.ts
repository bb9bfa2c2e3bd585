/** What the deployment's configuration says, and what the client makes of it. */
export * as Config from './config/index';
