// A painter that keeps what it is given, to look at what a renderer draws without a device.
#pragma once
#include "engine/render/Renderer.h"

namespace game {

class RecordingPainter : public Painter {
public:
    struct Call {
        Ref<Texture> texture;
        std::vector<Vertex> vertices;
        std::size_t triangles;
        Blend blend;
    };

    void Triangles(const Ref<Texture>& texture, std::span<const Vertex> vertices, std::span<const uint16_t> indices,
                   const Material* material, const MaterialValues*) override {
        calls.push_back({texture,
                         {vertices.begin(), vertices.end()},
                         indices.size() / 3,
                         material ? material->blend : Blend::Normal});
    }

    float PixelSize() const override { return 1 / PIXELS_PER_UNIT; }

    static std::vector<Call> Of(Renderer& renderer) {
        RecordingPainter painter;
        renderer.Draw(painter);
        return painter.calls;
    }

    std::vector<Call> calls;
};

inline Area BoundsOf(std::span<const Vertex> vertices) {
    Area all(vertices[0].at, vertices[0].at);
    for (auto& v : vertices) all = all.With(v.at);
    return all;
}

}  // namespace game
