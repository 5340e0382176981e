vec3 ShiftHue(vec3 color, float turns) // about the grey axis, so that brightness stays
{
    float c = cos(turns * 6.2831853), s = sin(turns * 6.2831853);
    vec3 axis = vec3(0.57735027);
    return max(color * c + cross(axis, color) * s + axis * dot(axis, color) * (1.0 - c), 0.0);
}

float Luma(vec3 color) { return dot(color, vec3(0.299, 0.587, 0.114)); }
