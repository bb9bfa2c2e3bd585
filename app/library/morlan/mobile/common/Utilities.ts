/** The operations that the whole application shares. */
export * as Utilities from './utilities/index';
