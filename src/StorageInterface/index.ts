export * from './PelmoraLocalStorage';
export * from './VersionStorageHelper';
