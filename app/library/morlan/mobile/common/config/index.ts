export * from './access';
export * from './activitySummary';
export * from './listRows';
export * from './loadConfigs';
export * from './oneColumn';
export * from './panels';
export * from './templates';
