// Filters stand in zqs/zqdataprovider. The module remains for those who load it by its name.
export {};
