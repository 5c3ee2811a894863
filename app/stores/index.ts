export * from './desktop';
export * from './hosts';
export * from './profile';
export * from './providers';
export * from './radio';
export * from './session';
export * from './settings';
export * from './stations';
