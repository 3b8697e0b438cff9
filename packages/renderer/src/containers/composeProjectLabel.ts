/** The label by which an engine knows the containers of a compose project. */
export const composeProjectLabel = 'com.docker.compose.project';
