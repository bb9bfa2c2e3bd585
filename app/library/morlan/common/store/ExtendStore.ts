/** The store that pick lists are kept in. Like every store it also finds the records that its filters hide. */
export { Store as ExtendStore } from 'framework/data/Store';
