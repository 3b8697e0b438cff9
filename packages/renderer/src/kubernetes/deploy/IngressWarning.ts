/** The user has to choose something else before there can be an ingress. */
export class IngressWarning extends Error {}
