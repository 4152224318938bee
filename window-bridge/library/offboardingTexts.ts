/** A person types it before a deletion. */
export const OFFBOARDING_TYPED_ACKNOWLEDGMENT = 'EXTERNAL COPIES ARE OUTSIDE CORVANTA CONTROL';

/** What a firm without a profile is called. */
export const UNNAMED_FIRM = 'this firm';
