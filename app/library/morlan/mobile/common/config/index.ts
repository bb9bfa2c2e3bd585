export * from './access';
export * from './loadConfigs';
